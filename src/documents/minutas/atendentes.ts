/*
 * Answers the requests about drafts. Most go straight to pecas; exporting is done here. It checks
 * the draft, asks for a destination, fetches the signature if wanted, reads the letterhead and
 * only then builds and writes the file. A closed dialog is a normal answer, while a draft that
 * can't be exported throws an Error whose message is meant for the user.
 */
import { gravarArquivo } from '../../disk/arquivo.js';
import type { IdentidadeDocumentos } from '../../shared/documents/identidade.js';
import { emPreenchimento, type Minuta, type pedidosDeMinutas } from '../../shared/documents/minutas.js';
import { inscricaoNaOab } from '../../shared/identificadores.js';
import type { Atendentes } from '../../shared/pedidos.js';
import type { Dialogos, ImprimirPdf } from '../../shared/sistema.js';
import { nomeSemTitulo } from '../../shared/store/equipe.js';
import type { ConfiguracaoEscritorio } from '../../shared/store/escritorio.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto } from '../../shared/texto.js';
import { noMeio } from '../modelos/texto.js';
import { gerar } from './docx-minimo.js';
import { ultimoAAssinar } from './forma-do-texto.js';
import { semNotasAntigas } from './notas-antigas.js';
import { paraImprimir } from './pagina-pdf.js';
import { type criar, localizar } from './pecas.js';
import { type Timbre, timbreDe } from './timbre.js';

interface Opcoes {
  pecas: ReturnType<typeof criar>;
  /**
   * These are functions, not values, so each export sees the settings, cases and letterhead of
   * that moment.
   */
  escritorio: {
    processos(): readonly Processo[];
    configuracao(): ConfiguracaoEscritorio;
    identidade(): IdentidadeDocumentos;
  };
  minhaAssinatura(): string | null;
  dialogos: Dialogos;
  imprimirPdf: ImprimirPdf;
}

/** The picture stands at a document's end: under the name of a client, a witness or a colleague it would sign for them. */
function conferirLugarDaAssinatura(
  { texto, formulario }: Minuta,
  processo: Processo | undefined,
  { nomePerfil, colaboradorId, oab }: ConfiguracaoEscritorio,
): void {
  // The last name to sign, as found in the text, is the one the picture would stand under.
  const ultimo = ultimoAAssinar(texto);
  // A text without a form doesn't say who its lawyer is.
  if (!formulario || !ultimo) return;
  const nome = nomeSemTitulo(noMeio(ultimo));
  const doAdvogado = nome === nomeSemTitulo(noMeio(formulario.advogado));
  // The test for an empty registration matters: otherwise two blank ones could count as the same
  // lawyer.
  const mesmaInscricao = oab !== '' && inscricaoNaOab(formulario.oab) === inscricaoNaOab(oab);
  // Among the collaborators the owner may go by another name.
  const naEquipe = colaboradorId && processo?.responsavelId === colaboradorId ? processo.responsavel : nomePerfil;
  const doDono = [nomePerfil, naEquipe].map(nomeSemTitulo).includes(nome);
  // The last to sign must be the form's lawyer, and that lawyer must be the owner by name or
  // registration, unless the profile has no name yet. With Ana as lawyer and last to sign, a
  // profile named Rui passes only if both registrations match, or if the case is his and lists him
  // as Ana. A client in last place is refused whatever the profile says.
  if (doAdvogado && (doDono || mesmaInscricao || !nomePerfil)) return;
  // The hint about Settings helps only where the lawyer does sign last and just the owner's name
  // differs.
  const saida = doAdvogado ? ', ou confira o seu nome em Configurações' : '';
  throw new Error(`A imagem da sua assinatura ficaria sob “${ultimo}”. Desmarque-a para exportar esta minuta${saida}`);
}

export function atendentesDeMinutas({
  pecas,
  escritorio,
  minhaAssinatura,
  dialogos,
  imprimirPdf,
}: Opcoes): Atendentes<typeof pedidosDeMinutas> {
  const processoDe = ({ processoId }: Minuta) => escritorio.processos().find(({ id }) => id === processoId);
  // A blank client in the form gives way to the client of the linked case; a draft may have
  // neither.
  const clienteDe = (minuta: Minuta): string =>
    comoTexto(minuta.formulario?.cliente).trim() || comoTexto(processoDe(minuta)?.cliente);
  // Takes the same arguments as gerar, so that the export can call either writer in one way.
  const pdf = (titulo: string, texto: string, assinatura: string | null, timbre: Timbre) =>
    imprimirPdf(paraImprimir(titulo, texto, assinatura, timbre));

  return {
    listarMinutas: () => pecas.listar(),
    lerMinuta: (_pedido, id) => localizar(pecas.ler(), id),
    minutasDoCliente: (_pedido, nome) => pecas.doCliente(nome),
    listarVersoesMinuta: (_pedido, id) => pecas.versoes(id),
    salvarMinuta: (_pedido, dados) => pecas.salvar(dados),
    aprovarMinuta: (_pedido, id) => pecas.aprovar(id),

    async exportarMinuta({ janela }, id, formato, incluirMinhaAssinatura) {
      const minuta = localizar(pecas.ler(), id);
      if (!minuta.texto.trim()) throw new Error('A minuta está vazia.');
      if (emPreenchimento(minuta.texto)) throw new Error('A minuta está incompleta. Complete-a em Editar.');
      // Done before the dialog opens, so nobody picks a destination for a draft that this check
      // refuses.
      if (incluirMinhaAssinatura) conferirLugarDaAssinatura(minuta, processoDe(minuta), escritorio.configuracao());
      // Any format other than 'pdf' is written as a Word document.
      const [extensao, nome, escrever] =
        formato === 'pdf' ? (['pdf', 'Documento PDF', pdf] as const) : (['docx', 'Documento Word', gerar] as const);
      // The suggested name looks like 'Procuração — Ana Souza.pdf'; an empty title or client drops
      // out together with its dash.
      const destino = await dialogos.salvar({
        janela,
        titulo: 'Salvar a minuta',
        nome: `${[minuta.titulo, clienteDe(minuta)].filter(Boolean).join(' — ')}.${extensao}`,
        filtro: { nome, extensoes: [extensao] },
      });
      if (!destino) return { cancelado: true };
      const assinatura = incluirMinhaAssinatura ? minhaAssinatura() : null;
      // Null is an error only when the signature was asked for; otherwise it means a document
      // without one.
      if (incluirMinhaAssinatura && !assinatura) {
        throw new Error('Falta a imagem da sua assinatura. Salve-a em “Imagem da assinatura” ou desmarque a opção');
      }
      const timbre = timbreDe(escritorio.identidade(), escritorio.configuracao());
      // The await serves both writers, as gerar returns its bytes at once and the PDF comes later.
      // The content is complete before gravarArquivo is called, so a failed conversion doesn't
      // touch the destination.
      gravarArquivo(destino, await escrever(minuta.titulo, semNotasAntigas(minuta.texto), assinatura, timbre));
      return { salvo: true };
    },
  };
}
