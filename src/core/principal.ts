import { iniciar } from './inicio.js';

/** Set by the build. */
declare const EMPACOTADO: boolean;
declare const VERSAO: string;

await iniciar({ pasta: import.meta.dirname, versao: VERSAO, empacotado: EMPACOTADO });
