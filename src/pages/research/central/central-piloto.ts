/*
 * Builds the card that watches chosen lawsuits in one more official source. It first reads what is
 * already watched and whether DataJud is enabled, and then offers a lawsuit, a source and, for the
 * courts' own sources, a consent box. Starting, checking now and stopping each call `vestorin` and
 * then await `aoMudar`, so the list comes from a new reading and isn't edited here.
 */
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

/**
 * The keys are the values sent to `vestorin` and found in each watched item, and the texts are
 * what people read. A new source needs its entry here to be offered and to have a name in the
 * list.
 */
const FONTES = {
  tjmrs: 'TJMRS (Justiça Militar RS)',
  treap: 'TRE-AP (Justiça Eleitoral AP)',
  datajud: 'DataJud (CNJ)',
} as const;

/** The opt-in pilot that compares chosen lawsuits with official sources. */
export async function cartaoDoPiloto(aoMudar: () => Promise<unknown>): Promise<HTMLElement> {
  const [{ alvos }, { habilitado }] = await Promise.all([
    vestorin.listarMonitoramentoOficial(),
    vestorin.datajudStatus(),
  ]);
  const cartao = card('Monitorar em mais uma fonte');
  // A CNJ number has 20 digits, counted here without dots and dashes. Lawsuits with a shorter or
  // missing number can't be chosen.
  const comNumero = estado.dados.processos.filter(({ numero }) => somenteDigitos(numero).length === 20);
  const processo = lista(
    'Processo a monitorar',
    'Escolha o processo',
    comNumero.map((um) => [um.id, juntar([rotulo(um), um.numero])]),
  );
  // DataJud is offered only while it is enabled, but items already watched there still show its
  // name, because the records read `FONTES` directly.
  const nomes = Object.entries(FONTES).filter(([nome]) => nome !== 'datajud' || habilitado);
  const fonte = selectOptions(el('select'), nomes);
  fonte.setAttribute('aria-label', 'Fonte oficial');
  const { caixa: aceite, rotulo: consentimento } = caixaDeMarcar(
    'Autorizo o Vestorin a consultar este tribunal de tempos em tempos.',
  );
  // Consent concerns the courts' own sources, so the box is hidden for DataJud. It starts visible
  // because the first source in the list is a court.
  fonte.addEventListener('change', () => {
    consentimento.hidden = fonte.value === 'datajud';
  });

  const ativar = btn(
    'Monitorar',
    () =>
      ocupar(ativar, async () => {
        const escolhida = fonte.value as AlvoPiloto['fonte'];
        // Hiding the box doesn't untick it. If someone ticks it for `tjmrs` and then changes to
        // `datajud`, it is still checked, so the source is tested as well and false is sent.
        const aceitouConsulta = escolhida !== 'datajud' && aceite.checked;
        if (!processo.value) throw new Error('Escolha um processo.');
        // For a court nothing is registered without the ticked box. Both checks come before the
        // call, so a refusal changes nothing.
        if (escolhida !== 'datajud' && !aceitouConsulta) throw new Error('Autorize antes a consulta ao tribunal.');
        await vestorin.registrarMonitoramentoOficial({ processoId: processo.value, fonte: escolhida, aceitouConsulta });
        toast('A partir de agora você será avisado do que for novo.');
        await aoMudar();
      }),
    '',
  );
  const verificar = btn(
    'Conferir agora',
    () =>
      ocupar(verificar, async () => {
        const { emExecucao, consultados, novidades, falhas } = await vestorin.verificarMonitoramentoOficial(true);
        toast(
          emExecucao
            ? 'A conferência já está em andamento.'
            : `Conferidos: ${consultados}; com novidades: ${novidades}; sem resposta: ${falhas}.`,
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
        const pergunta = `Parar de monitorar ${procNome(alvo.processoId)} nesta fonte? As novidades ficam.`;
        // Giving up ends here, before the removal and the redraw.
        if (!(await confirmar(pergunta, 'Parar'))) return;
        await vestorin.removerMonitoramentoOficial(alvo.id);
        await aoMudar();
      });
    // An item that was just added has no check yet, so words stand in for the missing dates.
    const ultima = momento(alvo.ultimaVerificacaoEm) || 'ainda não conferido';
    const proxima = momento(alvo.proximaTentativaEm) || 'a definir';
    return registro(
      procNome(alvo.processoId),
      [
        juntar([FONTES[alvo.fonte], `Conferido em: ${ultima}`, `Próxima tentativa: ${proxima}`]),
        alvo.ultimaFalha && `Sem resposta: ${alvo.ultimaFalha}`,
      ],
      [btn('Parar', remover)],
    );
  };
  cartao.append(
    faixa('Conferido a cada 6 horas, com o Vestorin aberto.'),
    controles,
    consentimento,
    alvos.length ? registros(alvos.map(comoRegistro)) : vazio('Nenhum processo.'),
  );
  return cartao;
}
