/*
 * Maps the access methods to their request channels through `livre`: 'local:' for the local
 * account and its password, 'operacional:' for registering, entering, checking status and leaving.
 */
import { livre } from './pedidos.js';

const pedidosDeAcesso = {
  statusLocal: livre('local:status'),
  definirEmailProprietario: livre('local:definirEmail'),
  criarContaLocal: livre('local:criar'),
  entrarLocal: livre('local:entrar'),
  sairLocal: livre('local:sair'),
  esquecerAcessoLocal: livre('local:esquecer'),
  alterarSenhaLocal: livre('local:alterarSenha'),
  operacionalRegistrar: livre('operacional:registrar'),
  operacionalLogin: livre('operacional:login'),
  operacionalStatus: livre('operacional:status'),
  operacionalSair: livre('operacional:sair'),
};

export { pedidosDeAcesso };
