import { comoTexto } from '../../shared/texto.js';

type Registros = readonly unknown[] | undefined;

/** Names a paper as its user knows it, by whom it belongs to: “Procuração.pdf” (Ana Souza). */
export function nomearPapeis(clientes: Registros, processos: Registros, lancamentos: Registros) {
  const donos = new Map<unknown, string>();
  const juntar = (registros: Registros, campo: string): void => {
    for (const registro of registros ?? []) {
      const { id, [campo]: nome } = (registro ?? {}) as Record<string, unknown>;
      donos.set(id, comoTexto(nome));
    }
  };
  juntar(clientes, 'nome');
  juntar(processos, 'cliente');
  juntar(lancamentos, 'descricao');
  return (nome: unknown, donoId: unknown): string => {
    const dono = donos.get(donoId);
    return `“${comoTexto(nome) || 'documento'}”${dono ? ` (${dono})` : ''}`;
  };
}
