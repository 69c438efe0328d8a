/*
 * Writes a small fictional office into a folder through the store's own functions, and can then
 * add a client's papers and some drafted documents. The office has to be created first, as the
 * other two steps look up their client and lawsuit by name in what was saved. Inside it, order
 * matters too: departments, colleagues, clients and lawsuits come before the tasks, appointments,
 * amounts and requests that carry their ids. Dates are given as distances from today, so the
 * office looks equally busy whenever it is made.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { criar as criarPecas } from '../src/documents/minutas/pecas.js';
import { digitosVerificadores } from '../src/shared/cnj.js';
import { momentoLocal } from '../src/shared/datas.js';
import { criar as criarRepositorio } from '../src/store/arquivos/repositorio.js';
import { atualizarStatusDocumento, solicitarDocumento } from '../src/store/arquivos/solicitacoes.js';
import { salvar } from '../src/store/cadastros/cadastros.js';
import { salvarParcelamento } from '../src/store/cadastros/parcelamento.js';
import * as clientes from '../src/store/clientes/clientes.js';
import { COLECOES } from '../src/store/colecoes.js';
import * as avisos from '../src/store/escritorio/avisos.js';
import { salvarConfiguracao } from '../src/store/escritorio/configuracao.js';
import { salvarProcesso } from '../src/store/processos/processos.js';

/** The day that lies so many days from today. */
export function dia(distancia: number): string {
  // Works on the local calendar, and setDate carries over month ends: -6 on 3 March of a common
  // year gives 25 February.
  const data = new Date();
  data.setDate(data.getDate() + distancia);
  return momentoLocal(data).slice(0, 10);
}

/** A made-up office at work, written through the store itself: what the pictures and the tests of pages show. */
export function criarEscritorioDeExemplo(pasta: string): void {
  salvarConfiguracao(pasta, {
    nome: 'Prado & Lemos Advogados',
    email: 'contato@pradolemos.adv.br',
    telefone: '(11) 3254-7788',
    nomePerfil: 'Helena Prado',
    oab: '123456/SP',
    telefonePerfil: '(11) 98123-4567',
    enderecoPerfil: 'Rua Líbero Badaró, 425, São Paulo',
  });

  // The names on the left are bound by position to the rows, so a row put in between would shift
  // the departments of the colleagues below.
  const [civel, trabalhista, familia] = [
    ['Civil', 'Contratos, responsabilidade civil e consumidor.'],
    ['Trabalhista', 'Empregados e empresas, da consulta à execução.'],
    ['Família e Sucessões', 'Divórcios, inventários e guarda.'],
  ].map(([nome, descricao]) => salvar(pasta, 'departamentos', { nome, descricao }));

  const equipe = [
    ['Helena Prado', 'Advogada sócia, gestora', civel],
    ['Caio Lemos', 'Advogado sócio, gestor', trabalhista],
    ['Renata Dias', 'Advogada, gestora', familia],
    ['Tiago Nunes', 'Advogado', civel],
    ['Bianca Rocha', 'Estagiária', trabalhista],
    ['Paulo Vidal', 'Assistente jurídico', familia],
  ] as const;
  // Again bound by position. The mailbox is the first name in small letters, so two colleagues
  // with the same first name would share an address.
  const [helena, caio, renata, tiago, bianca, paulo] = equipe.map(([nome, funcao, departamento]) =>
    salvar(pasta, 'colaboradores', {
      nome,
      funcao,
      departamentoId: departamento?.id,
      status: 'Ativo',
      email: `${nome.split(' ')[0]?.toLowerCase()}@pradolemos.adv.br`,
      telefone: '(11) 3254-7788',
    }),
  );

  const pessoas = [
    [
      'Marta Oliveira',
      '529.982.247-25',
      '(11) 97765-1020',
      'marta.oliveira@correio.com.br',
      'São Paulo',
      'Rua Vergueiro',
    ],
    ['Construtora Aurora Ltda.', '11.222.333/0001-81', '(11) 3021-4400', 'juridico@aurora.com.br', 'Osasco', ''],
    ['José Ramos', '111.444.777-35', '(13) 99120-3344', '', 'Santos', 'Avenida Conselheiro Nébias'],
    ['Padaria Santa Rita ME', '34.028.316/0001-03', '(11) 2296-5511', 'santarita@correio.com.br', 'São Paulo', ''],
    ['Lúcia Ferraz', '', '(11) 98870-6612', 'lucia.ferraz@correio.com.br', 'Santo André', ''],
    ['Espólio de Antônio Melo', '', '(21) 99654-7781', '', 'Niterói', ''],
  ] as const;
  for (const [nome, documento, telefone, email, cidade, endereco] of pessoas) {
    // Niterói is the one city here outside the state of São Paulo; a new city elsewhere needs its
    // own case.
    const uf = cidade === 'Niterói' ? 'RJ' : 'SP';
    // For a client without a street this is an empty string, and spreading that adds no fields, so
    // number, complement and postal code are left out along with the street.
    const casa = endereco && { endereco, numero: '1204', complemento: 'ap. 52', cep: '04102-000' };
    clientes.salvar(pasta, { nome, documento, telefone, email, cidade, uf, ...casa });
  }

  // Client, number, area, who answers for it, status, opening as days from today, value and
  // percentage of fees. The client is given by name alone, so the spelling must be the one used in
  // the list of people above.
  const acoes = [
    ['Espólio de Antônio Melo', '0001122-50.2022.8.19.0001', 'Sucessões', renata, 'Encerrado', -420, 480_000, 6],
    ['Lúcia Ferraz', '1012345-29.2023.8.26.0554', 'Família e Sucessões', renata, 'Aguardando documentos', -250, 0, 0],
    ['Padaria Santa Rita ME', '0009876-91.2024.5.02.0011', 'Trabalhista', caio, 'Em acompanhamento', -130, 62_000, 20],
    ['José Ramos', '5004321-55.2025.4.03.6100', 'Previdenciário', helena, 'Protocolado', -75, 91_500, 30],
    ['Construtora Aurora Ltda.', '', 'Trabalhista', caio, 'Em análise', -12, 0, 0],
    ['Marta Oliveira', '0801234-05.2026.8.26.0100', 'Civil', helena, 'Em acompanhamento', -6, 250_000, 20],
  ] as const;
  // An empty number skips the correction and stays empty, which stands for a lawsuit not yet
  // filed; its court is left empty as well. Comparing with helena works by identity, because the
  // rows hold the very objects that saving the colleagues returned.
  const processos = acoes.map(([cliente, numero, area, responsavel, status, abertura, valorCausa, percentual]) =>
    salvarProcesso(pasta, {
      cliente,
      numero: numero && corrigirDigitos(numero),
      area,
      departamento: area,
      responsavel: responsavel?.nome,
      responsavelId: responsavel?.id,
      advogadosIds: responsavel === helena ? [tiago?.id] : [],
      supervisor: 'Helena Prado',
      status,
      abertura: dia(abertura),
      juizo: numero ? '3ª Vara' : '',
      valorCausa,
      percentualHonorarios: percentual,
      riscoPerda: valorCausa ? 'Possível' : '',
      linkTribunal: area === 'Civil' ? 'https://esaj.tjsp.jus.br/cpopg/show.do?processo.codigo=1H000ABCD0000' : '',
      observacoes:
        area === 'Civil' ? 'Defeito no conserto do carro.\nA cliente aceita acordo a partir de R$ 180 mil.' : '',
    }),
  );
  // Follows the order of the rows above; the leading comma skips the first lawsuit, which is
  // closed and gets no further records.
  const [, lucia, padaria, jose, aurora, marta] = processos;

  // The fourth column is the distance in days: -3 with 'Em andamento' gives an overdue task, while
  // -20 with 'Concluído' gives one that is past and done.
  const tarefas = [
    ['Protocolar réplica', marta, helena, 4, 'Aberto', 'Alta'],
    ['Reunir holerites de 2023 e 2024', padaria, bianca, -3, 'Em andamento', 'Normal'],
    ['Conferir cálculo do perito', padaria, caio, 1, 'Aberto', 'Urgente'],
    ['Agendar perícia médica', jose, tiago, 9, 'Aberto', 'Normal'],
    ['Distribuir a ação', aurora, caio, 2, 'Em andamento', 'Alta'],
    ['Minuta do acordo de guarda', lucia, renata, 15, 'Aberto', 'Normal'],
    ['Pedir certidão de óbito atualizada', lucia, paulo, -20, 'Concluído', 'Normal'],
  ] as const;
  for (const [titulo, processo, pessoa, quando, status, prioridade] of tarefas) {
    salvar(pasta, 'prazos', {
      titulo,
      processoId: processo?.id,
      responsavelId: pessoa?.id,
      responsavel: pessoa?.nome,
      data: dia(quando),
      status,
      prioridade,
    });
  }

  const compromissos = [
    ['Audiência de conciliação', 'Audiência', 12, '14:00', '15:30'],
    ['Ligar para a seguradora', 'Compromisso', 3, '09:30', '09:45'],
  ] as const;
  for (const [titulo, tipo, quando, inicio, fim] of compromissos) {
    const data = dia(quando);
    // Start and end share one day, so an appointment that runs past midnight cannot be written in
    // these rows.
    const horario = { inicio: `${data}T${inicio}`, fim: `${data}T${fim}` };
    salvar(pasta, 'agenda', { titulo, tipo, ...horario, processoId: marta?.id, situacao: 'Agendado' });
  }

  // What, whose, how much, in how many instalments and since when; the instalments that are settled.
  const contas = [
    ['Receita', 'Honorários iniciais', marta, 12_000, 6, -80, 2],
    ['Receita', 'Honorários contratuais', aurora, 24_000, 12, -160, 5],
    ['Receita', 'Acompanhamento mensal', padaria, 4500, 3, -95, 3],
    ['Receita', 'Consulta e parecer', lucia, 1800, 1, -45, 0],
    ['Despesa', 'Custas de distribuição', marta, 980.55, 1, -6, 1],
    ['Despesa', 'Honorários do perito', jose, 3200, 2, -20, 0],
    ['Despesa', 'Aluguel da sala', undefined, 15_000, 6, -125, 4],
  ] as const;
  for (const [tipo, descricao, processo, valor, parcelas, quando, liquidadas] of contas) {
    // Everything starts out pending, even what is settled below, because the status given here
    // goes for all instalments of the amount.
    const dados = { tipo, descricao, valor, parcelas, vencimento: dia(quando), situacao: 'Pendente' };
    const novas = salvarParcelamento(pasta, { ...dados, processoId: processo?.id });
    // Settles from the front of the returned list: of the twelve instalments for Construtora
    // Aurora five are settled and seven stay pending. A count of 0 leaves them all open.
    for (const parcela of novas.slice(0, liquidadas)) {
      const situacao = tipo === 'Receita' ? 'Recebido' : 'Pago';
      // The instalment is saved again with all its fields, changed just in status and payment
      // date; it counts as paid on the day it was due.
      salvar(pasta, 'financeiro', { ...parcela, situacao, dataLiquidacao: parcela.vencimento });
    }
  }

  const pedidos = [
    [marta, 'Procuração assinada', 'Recebido'],
    [marta, 'Comprovante de residência', 'Pendente'],
    [marta, 'Notas fiscais do conserto', 'Pendente'],
    [padaria, 'Contrato social', 'Recebido'],
    [jose, 'Carteira de trabalho digitalizada', 'Pendente'],
    [aurora, 'Cartões de ponto', 'Pendente'],
  ] as const;
  for (const [processo, nome, status] of pedidos) {
    const processoId = processo?.id ?? '';
    const { id } = solicitarDocumento(pasta, { processoId, nome });
    // A request is made first and marked as received in a second step, since the id needed for
    // that comes from making it.
    if (status === 'Recebido') atualizarStatusDocumento(pasta, { processoId, documentoId: id, status });
  }
  avisos.criar(pasta, {
    destinatarioId: helena?.id,
    titulo: 'Reunião de sexta antecipada',
    mensagem: 'A reunião com a Construtora Aurora passou para as 9h30.',
  });
}

/** The numbers above are made up; their two check digits are worked out here. */
export function corrigirDigitos(numero: string): string {
  const digitos = numero.replace(/\D/g, '');
  // Skips the digits at positions 7 and 8, the written check digits: 0001122-50.2022.8.19.0001
  // gives 0001122 and 20228190001. The result is joined without punctuation, and a number that was
  // already right keeps its digits.
  const [sequencial, origem] = [digitos.slice(0, 7), digitos.slice(9)];
  return sequencial + digitosVerificadores(sequencial, origem) + origem;
}

/** Some papers of a client, attached as a user attaches them: the newest one replaces an archived one. */
export async function anexarDocumentosDeExemplo(pasta: string, nomeDoCliente: string): Promise<void> {
  const cliente = COLECOES.clientes.ler(pasta).find(({ nome }) => nome === nomeDoCliente)?.id;
  // Holds the files that the user would have picked; it lies outside the office's folder and is
  // removed at the end.
  const origem = mkdtempSync(join(tmpdir(), 'vestorin-exemplo-'));
  // Read by the dialog below at the moment it is opened, so it must be set before each call to
  // anexar.
  let escolhido = '';
  const repositorio = criarRepositorio({
    pasta,
    dialogos: { abrir: async () => escolhido, salvar: async () => undefined },
    abrirCaminho: async () => '',
    // Accepts whatever record the papers are attached to, so a wrong client name is not caught
    // here.
    validarVinculo: () => true,
  });
  const papeis = [
    ['Identidade (RG/CIN)', 'RG frente e verso.pdf'],
    ['Comprovante de residência', 'Conta de luz de março.pdf'],
    ['Comprovante de residência', 'Conta de luz de junho.pdf'],
  ] as const;
  for (const [categoria, nome] of papeis) {
    escolhido = join(origem, nome);
    // Just the opening line of a PDF, enough to give the file a matching start; there are no pages
    // to show.
    writeFileSync(escolhido, '%PDF-1.4\n');
    // Awaited one by one, because all calls share the variable that holds the chosen path.
    await repositorio.anexar('cliente', cliente, undefined, { categoria });
  }
  // Picks the March bill by its file name, as the June bill has the same category. Changing the
  // order of the rows above would archive another paper.
  const vencido = repositorio.listar('cliente', cliente).find(({ nome }) => nome === papeis[1][1]);
  repositorio.arquivar('cliente', cliente, vencido?.id);
  rmSync(origem, { recursive: true });
}

const PROCURACAO = `PROCURAÇÃO JUDICIAL E EXTRAJUDICIAL

OUTORGANTE
Marta Oliveira, brasileira, professora, residente em São Paulo.

PODERES ESPECIAIS
Confere poderes para receber, dar quitação, transigir e firmar compromisso.

São Paulo, 5 de março de 2026

____________________________
Marta Oliveira`;

/** Some documents at work: a power of attorney in its second version, approved, and a letter that has just begun. */
export function redigirMinutasDeExemplo(pasta: string): void {
  const processoId = COLECOES.processos.ler(pasta).find(({ cliente }) => cliente === 'Marta Oliveira')?.id;
  const pecas = criarPecas({ pasta, colecao: COLECOES.minutas });
  const procuracao = { titulo: 'Procuração judicial e extrajudicial', texto: PROCURACAO, processoId };
  const { id } = pecas.salvar(procuracao);
  // The second version names the first through novaVersaoDeId and gets an id of its own. It is
  // that newer id which is approved, not the one saved before.
  pecas.aprovar(pecas.salvar({ ...procuracao, novaVersaoDeId: id }).id);
  pecas.salvar({ titulo: 'Carta de apresentação', texto: 'Rascunho em preenchimento — Carta de apresentação' });
}
