import type { AlvoPiloto } from '../../../shared/consultation/central-de-monitoramento.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, caixaDeMarcar, card, el, selectOptions, vazio } from '../../base/elementos.js';
import { momento, rotulo } from '../../base/formatos.js';
import { ocupar, tentar, toast } from '../../base/mensagens.js';
import { procNome } from '../../panel/consultas.js';
import { estado } from '../../panel/estado.js';
import { faixa, juntar } from '../textos.js';
import { lista, registro, registros } from './central-opcoes.js';

const FONTES = {
  tjmrs: 'TJMRS (Justiça Militar RS)',
  treap: 'TRE-AP (Justiça Eleitoral AP)',
  datajud: 'DataJud/CNJ — movimentações oficiais',
} as const;

/** The opt-in pilot that compares chosen lawsuits with official sources. */
export async function cartaoDoPiloto(aoMudar: () => Promise<unknown>): Promise<HTMLElement> {
  const [{ alvos }, { habilitado }] = await Promise.all([
    vestorin.listarMonitoramentoOficial(),
    vestorin.datajudStatus(),
  ]);
  const cartao = card('Monitoramento automático experimental — APIs oficiais');
  const comNumero = estado.dados.processos.filter(({ numero }) => somenteDigitos(numero).length === 20);
  const processo = lista(
    'Processo para o piloto',
    'Selecione processo com CNJ',
    comNumero.map((um) => [um.id, juntar([rotulo(um), um.numero])]),
  );
  const nomes = Object.entries(FONTES).filter(([nome]) => nome !== 'datajud' || habilitado);
  const fonte = selectOptions(el('select'), nomes);
  fonte.setAttribute('aria-label', 'Fonte oficial');
  const { caixa: aceite, rotulo: consentimento } = caixaDeMarcar(
    'Autorizo expressamente a consulta periódica ao tribunal selecionado para este processo de teste.',
  );
  fonte.addEventListener('change', () => {
    consentimento.hidden = fonte.value === 'datajud';
  });

  const ativar = btn(
    'Ativar monitoramento experimental',
    () =>
      ocupar(ativar, async () => {
        const escolhida = fonte.value as AlvoPiloto['fonte'];
        const aceitouConsulta = escolhida !== 'datajud' && aceite.checked;
        if (!processo.value) throw new Error('Selecione um processo antes de iniciar.');
        if (escolhida !== 'datajud' && !aceitouConsulta)
          throw new Error('Autorize a fonte selecionada antes de iniciar.');
        await vestorin.registrarMonitoramentoOficial({ processoId: processo.value, fonte: escolhida, aceitouConsulta });
        toast('Processo incluído no piloto. A primeira consulta cria a referência inicial.');
        await aoMudar();
      }),
    '',
  );
  const verificar = btn(
    'Verificar processos monitorados agora',
    () =>
      ocupar(verificar, async () => {
        const { emExecucao, consultados, novidades, falhas } = await vestorin.verificarMonitoramentoOficial(true);
        toast(
          emExecucao
            ? 'Uma verificação já está em andamento.'
            : `Verificados: ${consultados}; mudanças importadas: ${novidades}; falhas: ${falhas}.`,
        );
        await aoMudar();
      }),
    '',
  );
  const controles = el('div', undefined, 'toolbar');
  controles.append(processo, fonte, ativar, verificar);

  const comoRegistro = (alvo: AlvoPiloto): HTMLElement => {
    const remover = () =>
      tentar(async () => {
        const pergunta = 'Desativar o monitoramento deste processo? Os registros já importados permanecerão.';
        if (!(await confirmar(pergunta, 'Desativar'))) return;
        await vestorin.removerMonitoramentoOficial(alvo.id);
        await aoMudar();
      });
    const ultima = momento(alvo.ultimaVerificacaoEm) || 'Aguardando referência inicial';
    const proxima = momento(alvo.proximaTentativaEm) || 'a definir';
    return registro(
      procNome(alvo.processoId),
      [
        juntar([FONTES[alvo.fonte], `Última consulta concluída: ${ultima}`, `Próxima tentativa: ${proxima}`]),
        alvo.ultimaFalha && `⚠ Falha: ${alvo.ultimaFalha}`,
      ],
      [btn('Remover do piloto', remover)],
    );
  };
  cartao.append(
    faixa(
      'PARCIAL: TJMRS e TRE-AP em laboratório, além do DataJud/CNJ ativado automaticamente quando o ambiente permitir, sem aceite individual; consulta por número CNJ. Consulta com intervalo mínimo de 6 horas quando o Vestorin estiver aberto. A primeira leitura cria uma referência; alterações posteriores nos METADADOS são importadas para revisão. Não é monitoramento nacional 24h nem substitui intimações oficiais. Verifique as condições comerciais antes de utilizar em produção.',
    ),
    controles,
    consentimento,
    alvos.length ? registros(alvos.map(comoRegistro)) : vazio('Nenhum processo ativado para esse piloto.'),
  );
  return cartao;
}
