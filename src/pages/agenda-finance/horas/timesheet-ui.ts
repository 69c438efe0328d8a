import type { Processo } from '../../../shared/store/processos.js';
import { mensagemDe } from '../../../shared/texto.js';
import { type Campo, criarCampo, palavras } from '../../base/campos.js';
import { btn, card, el } from '../../base/elementos.js';
import { type Controle, mostrarErrosNosCampos } from '../../base/erros-de-campo.js';
import { ocupar } from '../../base/mensagens.js';
import { listarApontamentos } from './apontamentos.js';
import { criarCronometro } from './cronometro-processo.js';

const CAMPOS: readonly (Campo & { valor?: string })[] = [
  { chave: 'descricao', rotulo: 'Atividade realizada / descrição do cronômetro', colunas: 12, obrigatorio: true },
  { chave: 'minutos', rotulo: 'Minutos (lançamento manual)', obrigatorio: true, colunas: 3, valor: '30' },
  {
    chave: 'categoria',
    rotulo: 'Tipo de atividade',
    opcoes: palavras(
      'Análise documental',
      'Elaboração de peça',
      'Atendimento ao cliente',
      'Audiência',
      'Pesquisa jurídica',
      'Atividade jurídica',
      'Outra',
    ),
    colunas: 3,
  },
  { chave: 'valorHora', rotulo: 'Valor por hora (R$, opcional)', colunas: 3, valor: '0' },
  { chave: 'faturavel', rotulo: 'Faturamento', opcoes: palavras('Faturável', 'Não faturável'), colunas: 3 },
];

function limitarNumero(campo: Controle, minimo: string, maximo: string, passo: string): void {
  Object.assign(campo, { type: 'number', min: minimo, max: maximo, step: passo });
}

/** The form that enters time by hand; the stopwatch takes from it what it is about. */
function criarFormulario() {
  const formulario = el('form', undefined, 'campos');
  const campos: Record<string, Controle> = {};
  for (const campo of CAMPOS) {
    const { controle, caixa } = criarCampo(campo, campo.valor);
    campos[campo.chave] = controle;
    formulario.append(caixa);
  }
  limitarNumero(campos.minutos!, '1', '1440', '1');
  limitarNumero(campos.valorHora!, '0', '1000000', '0.01');
  campos.descricao!.dataset.limite = '350';
  (campos.descricao as HTMLInputElement).placeholder = 'Ex.: estudo dos autos e documentos';
  const enviar = btn('Registrar horas manualmente', () => undefined, 'largo');
  enviar.type = 'submit';
  formulario.append(enviar);
  mostrarErrosNosCampos(formulario);
  const ler = () => ({
    categoria: campos.categoria!.value,
    valorHora: Number(campos.valorHora!.value) || 0,
    faturavel: campos.faturavel!.value === 'Faturável',
    descricao: campos.descricao!.value.trim(),
  });
  return { formulario, enviar, ler, descricao: campos.descricao!, minutos: () => Number(campos.minutos!.value) };
}

/** The hours of a lawsuit: its stopwatch, an entry by hand, and what was entered before. */
async function initDetails({ id }: Processo): Promise<void> {
  const aviso = el('p', undefined, 'sob-campo');
  aviso.setAttribute('role', 'status');
  const informar = (frase: string, erro = false): void => {
    aviso.textContent = frase;
    aviso.classList.toggle('erro', erro);
  };
  const resumo = el('p', undefined, 'numero');
  const historico = el('div');
  const listar = () => listarApontamentos(id, resumo, historico);

  const { formulario, enviar, ler, descricao, minutos } = criarFormulario();
  async function registrar(): Promise<void> {
    await vestorin.salvarTempo({ processoId: id, colaboradorId: '', minutos: minutos(), ...ler() });
    descricao.value = '';
    await listar();
    informar('Lançamento manual salvo.');
  }
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    ocupar(enviar, () => registrar().catch((erro) => informar(mensagemDe(erro), true)));
  });

  const quadro = card('Horas trabalhadas — Timesheet');
  quadro.id = 'timesheet-processo';
  quadro.append(
    el(
      'p',
      'Cronômetro individual deste processo e lançamentos manuais. Um único processo conta tempo por vez; os demais são pausados. Valores apenas gerenciais, sem cobrança automática.',
      'dica',
    ),
    criarCronometro({ id, ler, informar, aoRegistrar: listar }),
    aviso,
    resumo,
    formulario,
    historico,
  );
  document.getElementById('conteudo')!.append(quadro);
  await listar();
}

export const vestorinTimesheet = Object.freeze({ initDetails });
