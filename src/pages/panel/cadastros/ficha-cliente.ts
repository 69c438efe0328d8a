import { Landmark } from 'lucide';
import { agrupar } from '../../../shared/listas.js';
import type { Cliente } from '../../../shared/store/clientes.js';
import type { Processo } from '../../../shared/store/processos.js';
import { btn, card, el, listaDeDados, selo } from '../../base/elementos.js';
import { fmtDocumento, norm, rotulo } from '../../base/formatos.js';
import { icone } from '../../base/icones.js';
import { VestorinRepositorio } from '../../base/repositorio-ui.js';
import { addTD, clicavel } from '../../base/tabela.js';
import { pedirConsultaTribunal } from '../../research/tribunal/consulta-tribunal-ui.js';
import { abrirModal } from '../dialogo-registro.js';
import { estado } from '../estado.js';
import { intitularFicha, quadroDe } from '../fichas.js';
import { abrirProc, mudar } from '../navegacao.js';
import { CLIENTE } from './tipo-cliente.js';

/** The lawsuits by whose they are, made once for each load: the list counts those of every client that it shows. */
const porDono = new WeakMap<object, Map<string, Processo[]>>();

const donoDe = ({ clienteId, cliente }: Processo): string => clienteId || `nome:${norm(cliente)}`;

/** The lawsuits linked to a client; those that keep no link belong to whoever has the name that they tell. */
export function processosDe({ id, nome }: Cliente): Processo[] {
  const { processos } = estado.dados;
  const grupos = porDono.get(processos) ?? agrupar(processos, donoDe);
  porDono.set(processos, grupos);
  return [id, `nome:${norm(nome)}`].flatMap((dono) => grupos.get(dono) ?? []);
}

export function fichaDoCliente(cliente: Cliente): HTMLElement[] {
  intitularFicha('clientes', cliente.nome, fmtDocumento(cliente.documento) || 'Cliente');
  return [cadastro(cliente), processosVinculados(cliente), documentos(cliente)];
}

function cadastro(cliente: Cliente): HTMLElement {
  const { endereco, numero, complemento, bairro, cidade, uf, cep } = cliente;
  const quadro = card(
    'Dados do cliente',
    btn('Editar ficha', () => abrirModal(CLIENTE, cliente), ''),
  );
  const dados = listaDeDados([
    ['CPF/CNPJ', fmtDocumento(cliente.documento)],
    ['E-mail', cliente.email],
    ['Telefone', cliente.telefone],
    ['Endereço', [endereco, numero, complemento, bairro, cidade, uf, cep].filter(Boolean).join(', ')],
    ['Observações', el('span', cliente.observacoes || 'Não informado', 'texto-livre')],
  ]);
  const procurar = btn('Buscar processos deste cliente no tribunal', () => {
    pedirConsultaTribunal({ cliente });
    mudar('pesquisas');
  });
  procurar.prepend(icone(Landmark));
  quadro.append(dados, procurar);
  return quadro;
}

function documentos({ id }: Cliente): HTMLElement {
  const quadro = card('Documentos pessoais e cadastrais do cliente');
  const titulo = 'Identidade, CPF, CNH, comprovantes e outros';
  VestorinRepositorio.montar(quadro, { escopo: 'cliente', entidadeId: id, titulo });
  return quadro;
}

const processosVinculados = (cliente: Cliente): HTMLElement =>
  quadroDe(
    'Processos vinculados',
    ['Número interno', 'Número CNJ', 'Área', 'Situação'],
    processosDe(cliente),
    'Nenhum processo relacionado a este cliente.',
    (linha, processo) => {
      addTD(linha, el('b', rotulo(processo), 'numero'));
      addTD(linha, processo.numero && el('span', processo.numero, 'numero'));
      addTD(linha, processo.area);
      addTD(linha, processo.status && selo(processo.status));
      clicavel(linha, () => abrirProc(processo));
    },
  );
