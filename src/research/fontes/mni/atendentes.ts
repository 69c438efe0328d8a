/*
 * Answers the requests about court accesses by handing their arguments to the Mni object. Only the
 * certificate takes work here: the user picks its file in a dialog and it is read at this point,
 * so the request itself carries no path.
 */
import { readFileSync, statSync } from 'node:fs';
import type { Atendentes } from '../../../shared/pedidos.js';
import type { pedidosDeMni } from '../../../shared/research/mni.js';
import type { Dialogos } from '../../../shared/sistema.js';
import { comoTexto } from '../../../shared/texto.js';
import { MAIOR_CERTIFICADO } from './acessos.js';
import type { Mni } from './mni.js';

export const atendentesDeMni = ({
  mni,
  dialogos,
}: {
  mni: Mni;
  dialogos: Dialogos;
}): Atendentes<typeof pedidosDeMni> => ({
  mniListar: () => ({ cofreDisponivel: mni.disponivel(), acessos: mni.listar() }),
  mniSalvar: (_pedido, dados) => mni.salvar(dados),
  mniRemover: (_pedido, id) => mni.remover(id),
  async mniCertificado({ janela }, id, senha, remover) {
    // A call without content removes the certificate, and no dialog opens.
    if (remover) return mni.definirCertificado(id);
    const arquivo = await dialogos.abrir({
      janela,
      titulo: 'Certificado digital A1 do advogado',
      filtro: { nome: 'Certificado A1', extensoes: ['pfx', 'p12'] },
    });
    // Closing the dialog without a choice leaves the present certificate as it is.
    if (!arquivo) return { cancelado: true };
    // The size is looked up first, so that a huge file picked by mistake isn't read into memory.
    if (statSync(arquivo).size > MAIOR_CERTIFICADO) throw new Error('Arquivo de certificado grande demais.');
    return mni.definirCertificado(id, readFileSync(arquivo), comoTexto(senha));
  },
  mniTestar: (_pedido, id) => mni.testarConexao(id),
  mniAvisos: (_pedido, id) => mni.avisosPendentes(id),
  mniConsultar: (_pedido, id, numero) => mni.consultarProcesso(id, numero),
});
