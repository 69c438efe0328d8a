const CHAVE = 'vestorin-lembrar-acesso';

/** The box “Lembrar meu acesso” begins as it was left: signing out forgets the password, and not that it was to be kept. */
export const deixadaMarcada = (): boolean => localStorage.getItem(CHAVE) !== 'não';

export const deixarMarcada = (marcada: boolean): void => localStorage.setItem(CHAVE, marcada ? 'sim' : 'não');
