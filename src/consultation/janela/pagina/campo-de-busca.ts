import type { BuscaNoTribunal } from '../../../shared/research/tribunais.js';
import type { Campo, Documento } from './dom.js';
import type { Ferramentas } from './ferramentas.js';
import type { Vocabulario } from './vocabulario.js';

export interface Busca {
  tipo: BuscaNoTribunal;
  valor: string;
  palavras: Vocabulario;
}

declare const document: Documento;

/** Finds the field of a search and fills it in. Runs in the page, as text. */
export function criarCampoDeBusca(pagina: Ferramentas, { tipo, valor, palavras }: Busca) {
  const { todos, dentro, visivel, contem, digitos, rotulo, escrever } = pagina;
  const [semUf = '', uf = ''] = tipo === 'oab' ? valor.split('/') : [valor];

  /** Beside a login only a search may be filled in: whatever else asks for a CPF there is an account's. */
  function eDeBusca({ form }: Campo): boolean {
    if (!pagina.pedeSenha(document.body)) return true;
    if (!form || pagina.pedeSenha(form)) return false;
    const nomes = dentro(form, 'button, input[type="submit"], input[type="button"]').map(
      (botao) => `${botao.textContent} ${botao.value}`,
    );
    return /pesquis|consult|busca/i.test(nomes.join(' '));
  }
  const candidatos = todos('input').filter(
    (campo) =>
      ['text', 'search', 'tel', 'number'].includes(campo.type) &&
      !campo.disabled &&
      !campo.readOnly &&
      visivel(campo) &&
      !/captcha|c[óo]digo|caracteres|imagem|senha|password/i.test(rotulo(campo)) &&
      eDeBusca(campo),
  );

  function achar(): Campo | undefined {
    const servem = candidatos.filter((campo) => !contem(palavras.alheios, rotulo(campo)));
    for (const nome of palavras.campos) {
      const campo = servem.find((candidato) => contem(nome, rotulo(candidato)));
      if (campo) return campo;
    }
    return undefined;
  }

  /** Some forms take a company's number for a wrong CPF unless they are told that it comes. */
  function escolherNatureza(campo: Campo): void {
    const empresa = digitos(valor).length === 14;
    const radio = dentro(campo.form ?? document.body, 'input[type="radio"]').find((opcao) => {
      const nomes = [opcao.value, opcao.id, opcao.getAttribute('onclick') ?? ''];
      const claro = nomes.find((nome) => /cnpj|jur[íi]dica/i.test(nome) !== /cpf|f[íi]sica/i.test(nome));
      return claro !== undefined && /cnpj|jur[íi]dica/i.test(claro) === empresa;
    });
    if (radio && !radio.checked) radio.click();
  }

  function escolherEstado(): void {
    const lista = todos('select').find((estados) =>
      /\buf\b|estado|seccional|oab/i.test(`${estados.name} ${estados.id} ${estados.getAttribute('aria-label')}`),
    );
    const estado = [...(lista?.options ?? [])].find(({ value, text }) =>
      [value, text.trim()].some((nome) => nome.toUpperCase() === uf),
    );
    if (lista && estado) escrever(lista, estado.value);
  }

  function preencher(campo: Campo): void {
    if (tipo === 'documento') escolherNatureza(campo);
    if (uf) escolherEstado();
    // The number's end has a field of its own in e-SAJ, which sends it whole in a hidden third, and in Rio.
    const FINS: Record<string, string> = {
      numeroDigitoAnoUnificado: 'foroNumeroUnificado',
      numeroProcesso: 'inputSufixoUnica3',
    };
    const fim = document.getElementById(FINS[campo.name] ?? '');
    if (fim) {
      escrever(campo, semUf.slice(0, 15));
      escrever(fim, semUf.slice(-4));
      const inteiro = document.getElementById('nuProcessoUnificadoFormatado');
      if (inteiro) inteiro.value = semUf;
      return;
    }
    const naoCabe = campo.maxLength > 0 && campo.maxLength < semUf.length;
    const soDigitos = tipo !== 'nome' && (naoCabe || /(?:somente|apenas) n[úu]meros/i.test(rotulo(campo)));
    const texto = soDigitos ? digitos(semUf) : semUf;
    const igual = tipo === 'nome' ? campo.value === texto : digitos(campo.value) === digitos(texto);
    if (!igual) escrever(campo, texto);
  }

  return { candidatos, achar, preencher };
}

export type CampoDeBusca = ReturnType<typeof criarCampoDeBusca>;
