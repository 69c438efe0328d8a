import type { Cliente } from '../../../shared/store/clientes.js';
import { criarCampo } from '../../base/campos.js';
import { abrirDialogo } from '../../base/dialogo.js';
import { el } from '../../base/elementos.js';
import { type Controle, mostrarErrosNosCampos, recusarNoCampo } from '../../base/erros-de-campo.js';
import { toast } from '../../base/mensagens.js';
import { CLIENTE } from '../../panel/cadastros/tipo-cliente.js';

const ESSENCIAIS = ['nome', 'documento', 'email', 'telefone'];

/**
 * Registers a client without leaving a search: the rest of the record can wait. The parties that the search has found are
 * offered; one alone is taken for the client until somebody says otherwise.
 */
export function cadastrarCliente(partes: readonly string[], aoSalvar: (cliente: Cliente) => void): void {
  const grade = el('div', undefined, 'campos');
  const controles: Record<string, Controle> = {};
  for (const campo of CLIENTE.campos.filter(({ chave }) => ESSENCIAIS.includes(chave))) {
    const daParte = campo.chave === 'nome';
    const valor = daParte && partes.length === 1 ? partes[0] : '';
    const { controle, caixa } = criarCampo(daParte ? { ...campo, sugestoes: partes } : campo, valor);
    controles[campo.chave] = controle;
    grade.append(caixa);
  }
  const fechar = abrirDialogo(CLIENTE.titulos.novo, grade, {
    rotulo: 'Salvar',
    async acao() {
      const dados = Object.fromEntries(Object.entries(controles).map(([chave, { value }]) => [chave, value]));
      const salvo = await CLIENTE.gravar(dados).catch((erro) => {
        if (!recusarNoCampo(erro, (campo) => controles[campo])) throw erro;
      });
      if (!salvo) return;
      fechar();
      aoSalvar(salvo);
      toast(CLIENTE.frases.salvo);
    },
  });
  mostrarErrosNosCampos(grade.closest('form')!, CLIENTE.regras);
  controles.nome!.focus();
}
