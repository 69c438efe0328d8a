import type { EstadoIntegracoes, ProvedorIA } from '../../shared/documents/ia.js';
import { mensagemDe } from '../../shared/texto.js';
import { rotular } from '../base/campos.js';
import { abrirDialogo, confirmar } from '../base/dialogo.js';
import { btn, el, selectOptions } from '../base/elementos.js';
import { NOME_DO_SISTEMA } from '../base/sistema.js';

const descrever = (estado: EstadoIntegracoes): string[] => [
  `Modo de homologação: ${estado.modoHomologacao ? 'ATIVO' : 'INATIVO'}`,
  `DataJud LAB: ${estado.datajudLab ? 'HABILITADO para testes (consulta CNJ com aceite)' : 'DESABILITADO'}`,
  `IA Nuvem LAB: ${estado.iaLab ? 'HABILITADA para testes' : 'DESABILITADA'}`,
  `Provedor selecionado: ${
    estado.provedorIA === 'ollama'
      ? 'Ollama local (requer instalação, serviço ativo e modelo qwen3:1.7b)'
      : 'OpenAI (serviço externo)'
  }`,
  `Chave OpenAI: ${
    estado.chaveIAConfigurada ? `presente no cofre do ${NOME_DO_SISTEMA} (conexão não testada)` : 'não configurada'
  }`,
  `Diagnóstico do provedor: ${estado.verificacao.detalhe || 'Não verificado'}`,
];

/** Chooses who answers the reviewer, keeps the cloud service's key, and shows how all of it stands. */
export function abrirIntegracoes(): void {
  const provedor = selectOptions(el('select'), [
    ['ollama', 'Ollama local — sem custo por token, exige modelo instalado'],
    ['openai', 'OpenAI — exige chave e pode gerar cobranças'],
  ]);
  const chave = el('input');
  chave.type = 'password';
  chave.autocomplete = 'off';
  chave.placeholder = 'sk-…';
  const estado = el('ul', undefined, 'linhas');
  const regiao = el('div');
  regiao.setAttribute('role', 'status');
  regiao.append(estado);

  const mostrar = (...linhas: string[]) => estado.replaceChildren(...linhas.map((linha) => el('li', linha)));
  async function atualizar(): Promise<void> {
    try {
      const atual = await vestorin.statusIntegracoes();
      provedor.value = atual.provedorIA;
      mostrar(...descrever(atual));
    } catch (erro) {
      mostrar(`Não foi possível consultar as integrações: ${mensagemDe(erro)}`);
    }
  }
  const mudar = (mudanca: () => Promise<unknown>) => mudanca().then(atualizar, (erro) => mostrar(mensagemDe(erro)));

  async function salvarChave(): Promise<void> {
    const digitada = chave.value.trim();
    if (!digitada && !(await confirmar('O campo está vazio. Apagar a chave guardada?', 'Apagar', 'danger'))) return;
    chave.value = '';
    await mudar(() => vestorin.configurarChaveIA(digitada));
  }

  const salvar = el('button', 'Salvar chave', 'btn primary');
  salvar.type = 'submit';
  const botoes = el('div', undefined, 'botoes');
  botoes.append(
    salvar,
    btn('Apagar chave', () => mudar(() => vestorin.configurarChaveIA('')), 'danger'),
  );
  const conteudo = el('fieldset');
  conteudo.append(
    el(
      'p',
      'Os módulos de laboratório podem estar habilitados, mas serviços externos exigem requisitos próprios. DataJud: exclusivamente testes não comerciais, consultas CNJ e autorização por pesquisa. IA OpenAI: chave própria, envio expressamente autorizado e possíveis cobranças; evite dados sigilosos.',
      'dica',
    ),
    rotular('Provedor de IA para testes nesta instalação', 'provedorIA', provedor),
    btn('Aplicar provedor', () => mudar(() => vestorin.configurarProvedorIA(provedor.value as ProvedorIA)), ''),
    rotular('Chave da API OpenAI — somente quando o provedor OpenAI estiver selecionado', 'chaveIA', chave),
    botoes,
    regiao,
  );
  abrirDialogo('Integrações — testes e homologação', conteudo);
  chave.form!.addEventListener('submit', (evento) => {
    evento.preventDefault();
    salvarChave();
  });
  atualizar();
}
