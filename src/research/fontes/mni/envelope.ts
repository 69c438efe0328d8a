import { Parser } from 'htmlparser2';
import { descendentes, type ElementoXml, textoXml } from '../../../formats/arvore-xml.js';
import { escaparXml } from '../../../formats/escapar-xml.js';
import { falhaPor } from '../../../shared/research/motivos.js';

/** The messages of the judiciary's interoperability model (MNI 2.2.2), SOAP 1.1 on the way. */

const SOAP = 'http://schemas.xmlsoap.org/soap/envelope/';
const SERVICO = 'http://www.cnj.jus.br/servico-intercomunicacao-2.2.2/';
const TIPOS = 'http://www.cnj.jus.br/tipos-servico-intercomunicacao-2.2.2';

/** The request of an operation, its fields in the order given. */
export function envelope(operacao: string, campos: Readonly<Record<string, string>>): string {
  const corpo = Object.entries(campos)
    .filter(([, valor]) => valor)
    .map(([nome, valor]) => `<tip:${nome}>${escaparXml(valor)}</tip:${nome}>`)
    .join('');
  return (
    '<?xml version="1.0" encoding="UTF-8"?>' +
    `<soapenv:Envelope xmlns:soapenv="${SOAP}" xmlns:ser="${SERVICO}" xmlns:tip="${TIPOS}">` +
    `<soapenv:Header/><soapenv:Body><ser:${operacao}>${corpo}</ser:${operacao}></soapenv:Body></soapenv:Envelope>`
  );
}

export const primeiro = (raiz: ElementoXml, nome: string): ElementoXml | undefined =>
  descendentes(raiz, nome).next().value;

const textoDe = (raiz: ElementoXml, nome: string): string => {
  const elemento = primeiro(raiz, nome);
  return elemento ? textoXml(elemento).trim().slice(0, 300) : '';
};

/** Courts tell a refusal in the answer itself, some with an HTTP error and some without. */
function verificarFalha(raiz: ElementoXml): void {
  const falha = primeiro(raiz, 'Fault');
  if (falha) throw new Error(`O tribunal recusou o pedido: ${textoDe(falha, 'faultstring') || 'não disse por quê'}`);
  const sucesso = primeiro(raiz, 'sucesso');
  if (sucesso && textoXml(sucesso).trim() !== 'true') {
    throw new Error(`O tribunal não atendeu o pedido: ${textoDe(raiz, 'mensagem') || 'não disse por quê'}`);
  }
}

const PROFUNDIDADE_MAXIMA = 500;
/** What no XML may hold, and word processors leave in texts. */
const CONTROLE = /[\0-\x08\v\f\x0e-\x1f]/g;
const semControle = (texto: string): string => texto.replace(CONTROLE, '');
const nomeLocal = (nome: string): string => nome.slice(nome.lastIndexOf(':') + 1);

/** Reads a message as forgivingly as courts write it: a stray sign in a party's name doesn't take the lawsuit away. */
function lerMensagem(texto: string): ElementoXml {
  const documento = { nome: '', atributos: {}, filhos: [] as (ElementoXml | string)[] };
  const abertos = [documento];
  const leitor = new Parser(
    {
      onopentag(nome, lidos) {
        if (abertos.length > PROFUNDIDADE_MAXIMA) throw new Error('A mensagem tem níveis demais');
        const atributos = Object.fromEntries(
          Object.entries(lidos).map(([atributo, valor]) => [nomeLocal(atributo), semControle(valor)]),
        );
        const elemento = { nome: nomeLocal(nome), atributos, filhos: [] };
        abertos.at(-1)!.filhos.push(elemento);
        abertos.push(elemento);
      },
      ontext: (trecho) => void abertos.at(-1)!.filhos.push(semControle(trecho)),
      onclosetag: () => void abertos.pop(),
    },
    { xmlMode: true },
  );
  leitor.end(texto);
  return documento;
}

const FIM = 'Envelope>';

/** The message inside an answer. Some courts send it as one part of several, between headers of their own. */
function extrair(texto: string): ElementoXml | undefined {
  const inicio = texto.search(/<(?:[\w.-]+:)?Envelope[\s>]/);
  if (inicio < 0) return undefined;
  if (/<!DOCTYPE|<!ENTITY/i.test(texto)) throw new Error('O tribunal respondeu de um jeito que o Vestorin não aceita.');
  try {
    return lerMensagem(texto.slice(inicio, texto.lastIndexOf(FIM) + FIM.length));
  } catch {
    return undefined;
  }
}

/** An envelope alone is no answer: every operation has one of its own, which says whether it succeeded. */
const respondeu = (raiz: ElementoXml, operacao: string): boolean =>
  [`${operacao}Resposta`, 'sucesso'].some((nome) => primeiro(raiz, nome));

export function lerResposta({ status, texto }: { status: number; texto: string }, operacao: string): ElementoXml {
  // Some courts ask for the certificate before the service itself is reached.
  if (status === 401 || status === 403 || (status === 400 && texto.includes('SSL certificate'))) {
    throw new Error(
      'O tribunal recusou o acesso. Confira o CPF, a senha e se ele exige credenciamento ou certificado.',
    );
  }
  const raiz = extrair(texto);
  if (raiz) verificarFalha(raiz);
  if (status >= 400) throw new Error('O tribunal está com problemas. Tente mais tarde.');
  if (!raiz || !respondeu(raiz, operacao)) {
    throw falhaPor(
      'formato',
      'O tribunal respondeu de um jeito que o Vestorin não entende. Confira o endereço do serviço.',
    );
  }
  return raiz;
}
