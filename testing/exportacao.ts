/*
 * Makes two exports as another system would hand them over: a bare spreadsheet in an old encoding,
 * and a zip package with a spreadsheet, a manifest and an attached file. The lawsuit number ties
 * the manifest to the spreadsheet's rows, and the path and digest tie its attachment to the file
 * in the package. Both functions build their bytes in memory and write nothing to disk.
 */
import { createHash } from 'node:crypto';
import { montarZip } from './zip-de-teste.js';

/**
 * What another system exports on an office's own computer: its own names for the columns, the encoding of old Brazilian
 * spreadsheets, a total at the end, and some lines that nobody ever completed.
 */
const PROCESSOS = `Pasta;Nº Processo;Polo ativo;CPF/CNPJ;Matéria;Advogado responsável;Situação;Data distribuição;Histórico
0101;1004871-13.2024.8.26.0100;Conceição Araújo Brandão;318.402.975-14;Cível;Helena Prado;Em andamento;12/03/2024;"Réu citado; aguarda contestação"
0102;0012507-91.2023.5.02.0038;Metalúrgica São Brás Ltda.;45.678.912/0001-55;Trabalhista;Caio Lemos;Em andamento;05/06/2023;Perícia designada
0103;5008812-25.2025.4.03.6183;Sebastião Luís Guimarães;047.216.380-49;Previdenciário;Helena Prado;Em andamento;31/02/2025;"Benefício negado – recurso em preparo
Cliente prefere contato à tarde"
0104;0801234-67.2026.8.26.0100;Marta Oliveira;529.982.247-25;Cível;Helena Prado;Em andamento;02/02/2026;
0105;1021190-18.2025.8.26.0554;Inês Galvão;265.903.118-54;Família;Renata Dias;Suspenso;19/08/2025;Guarda compartilhada
0106;;Auto Posto Três Irmãos;20.173.456/0001-60;Tributário;Caio Lemos;A distribuir;;Aguarda procuração
0107;0000731-24.2022.8.26.0002;João Batista Leão;;Sucessões;Renata Dias;Arquivado;14/01/2022;Inventário encerrado
0108;1007742-21.2026.8.26.0011;Farmácia Boa Saúde ME;;Consumidor;Tiago Nunes;Em andamento;20/04/2026;
;;TOTAL: 8 processos;;;;;;
`;

/**
 * In Node, 'latin1' keeps the low byte of each character, which suits the accented letters but
 * would turn the en dash, U+2013, into 0x13. Replacing it with 0x96 first gives the byte that
 * Windows-1252 uses for it. Line ends become CRLF, also the one inside the quoted history.
 */
export const exportacaoDeExemplo = (): Buffer =>
  Buffer.from(PROCESSOS.replaceAll('\n', '\r\n').replaceAll('–', '\x96'), 'latin1');

const ASSOCIADOS = `numero;cliente;cpf;area;responsavel;abertura
1013356-52.2023.8.26.0224;Conceição Araújo Brandão;318.402.975-14;Civil;Helena Prado;2023-05-08
5002214-47.2024.4.03.6100;Auto Posto Três Irmãos;20.173.456/0001-60;Tributário;Caio Lemos;2024-02-21
`;

/** The same office's export as a package that brings the papers, tasks and amounts of its lawsuits along. */
export function pacoteDeExemplo({ hash }: { hash?: string } = {}): Buffer {
  // Kept as one buffer, so that the digest is taken from the very bytes that go into the package.
  const procuracao = Buffer.from('%PDF-1.4\n% procuração\n');
  // Must be the numbers of the two rows in ASSOCIADOS, or the manifest would speak of lawsuits
  // that the spreadsheet lacks.
  const [primeiro, segundo] = ['1013356-52.2023.8.26.0224', '5002214-47.2024.4.03.6100'];
  // A document and its file meet through ref: doc-1 has an attachment, doc-2 is listed without
  // one. A hash given by the caller takes the place of the real digest, which lets a test pack a
  // file that does not match its manifest.
  const manifesto = {
    versao: 1,
    registros: {
      tarefas: [{ processo: primeiro, titulo: 'Protocolar réplica', data: '2027-02-10', responsavel: 'Helena Prado' }],
      financeiros: [
        {
          processo: primeiro,
          descricao: 'Honorários contratuais',
          tipo: 'Receita',
          valor: 12500,
          vencimento: '2027-03-05',
        },
        { processo: segundo, descricao: 'Custas iniciais', tipo: 'Despesa', valor: 318.4, situacao: 'Pago' },
      ],
      documentos: [
        { processo: primeiro, ref: 'doc-1', nome: 'Procuração assinada' },
        { processo: segundo, ref: 'doc-2', nome: 'Contrato social' },
      ],
      historicos: [{ processo: segundo, data: '2024-02-21', descricao: 'Ação distribuída por dependência' }],
    },
    anexos: [
      {
        processo: primeiro,
        ref: 'doc-1',
        arquivo: 'anexos/procuracao.pdf',
        sha256: hash ?? createHash('sha256').update(procuracao).digest('hex'),
      },
    ],
  };
  // The names here are the paths inside the package; that of the PDF has to equal arquivo in the
  // manifest.
  return montarZip({
    'processos.csv': ASSOCIADOS,
    'vestorin-migracao.json': JSON.stringify(manifesto, null, 2),
    'anexos/procuracao.pdf': procuracao,
  });
}
