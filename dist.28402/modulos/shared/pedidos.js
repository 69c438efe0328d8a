/**
 * Builds plain channel descriptors; requests also carry a guard, 'livre' or 'local', and events
 * carry none.
 */
const livre = (canal) => ({ canal, guarda: 'livre' });
const local = (canal) => ({ canal, guarda: 'local' });
const evento = (canal) => ({ canal });

export { evento, livre, local };
