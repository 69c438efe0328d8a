/**
 * The session of the local owner: one object for the life of the process, changed by signing in and out and
 * read by the guards at every request. It never leaves the core.
 */
export interface SessaoLocal {
  ativa: boolean;
}
