import { el } from '../base/elementos.js';

/** The size of the picture, however large it is shown. */
const LARGURA = 650;
const ALTURA = 180;

/** A transparent sheet on which a name is written, or a hand draws while `permitido` says so. */
export function criarQuadro(permitido: () => boolean) {
  const tela = el('canvas', undefined, 'area-de-assinatura');
  tela.width = LARGURA;
  tela.height = ALTURA;
  tela.setAttribute('role', 'img');
  tela.setAttribute('aria-label', 'Área para assinatura manuscrita');
  const pincel = tela.getContext('2d')!;
  let riscando = false;
  let riscado = false;

  function posicao({ clientX, clientY }: PointerEvent): [x: number, y: number] {
    const { left, top, width, height } = tela.getBoundingClientRect();
    return [((clientX - left) * LARGURA) / width, ((clientY - top) * ALTURA) / height];
  }
  const terminar = () => {
    riscando = false;
  };
  tela.addEventListener('pointerdown', (evento) => {
    if (!permitido()) return;
    riscando = true;
    riscado = true;
    tela.setPointerCapture(evento.pointerId);
    Object.assign(pincel, { strokeStyle: '#142440', lineWidth: 2.6, lineCap: 'round', lineJoin: 'round' });
    const [x, y] = posicao(evento);
    pincel.beginPath();
    pincel.moveTo(x, y);
    // A press alone is a dot, which a line without any length wouldn't be.
    pincel.lineTo(x, y + 0.1);
    pincel.stroke();
  });
  tela.addEventListener('pointermove', (evento) => {
    if (!riscando) return;
    pincel.lineTo(...posicao(evento));
    pincel.stroke();
  });
  for (const fim of ['pointerup', 'pointercancel', 'lostpointercapture']) tela.addEventListener(fim, terminar);

  function limpar(): void {
    terminar();
    riscado = false;
    pincel.clearRect(0, 0, LARGURA, ALTURA);
  }
  return {
    tela,
    limpar,
    riscado: () => riscado,
    imagem: () => tela.toDataURL('image/png'),
    escrever(nome: string, registro: string): void {
      limpar();
      pincel.textAlign = 'center';
      pincel.fillStyle = '#203e64';
      pincel.font = 'italic 39px Georgia, serif';
      pincel.fillText(nome, LARGURA / 2, 81, LARGURA - 20);
      pincel.fillStyle = '#555';
      pincel.font = '19px Arial, sans-serif';
      pincel.fillText(registro, LARGURA / 2, 120);
    },
  };
}
