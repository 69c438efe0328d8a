import { comoTexto, somenteDigitos } from '../../shared/texto.js';

const CONVERSA = 'https://wa.me';

/** The link that opens a conversation with a Brazilian telephone, its first message already written. */
export function montar(telefone: unknown, mensagem: unknown): string {
  const digitos = somenteDigitos(telefone);
  const numero = /^\d{10,11}$/.test(digitos) ? `55${digitos}` : digitos;
  if (!/^55\d{10,11}$/.test(numero)) throw new Error('Confira o telefone: DDD e número');
  const texto = comoTexto(mensagem).trim();
  if (!texto || texto.length > 1500) throw new Error('A mensagem vai até 1.500 caracteres');
  return `${CONVERSA}/${numero}?text=${encodeURIComponent(texto)}`;
}
