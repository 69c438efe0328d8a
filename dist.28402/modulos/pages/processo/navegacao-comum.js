/*
 * Builds the side menu and puts it at the top of the page body as soon as it is imported, so the
 * body must already exist. Entries link to `painel.html` with the module name in the query.
 */
import { el } from '../base/elementos.js';

/**
 * Each link pairs the module name used in the address with its visible label.
 */
const ENTRADAS = [
  {
    titulo: 'PRINCIPAL',
    links: [
      ['dashboard', '▦ Painel geral'],
      ['processos', '▤ Processos'],
      ['clientes', '♙ Clientes'],
      ['documentos', '▧ Documentos'],
      ['migracao', '⇄ Migração de dados'],
      ['prazos', '◷ Prazos e tarefas'],
    ],
  },
  {
    titulo: 'ADMINISTRAÇÃO',
    links: [
      ['colaboradores', '♧ Colaboradores'],
      ['departamentos', '▥ Departamentos'],
      ['notificacoes', '♧ Notificações internas'],
      ['configuracoes', '⚙ Configurações e backup'],
    ],
  },
];
/**
 * Pages whose path starts with '/documentos-processo' highlight Documentos; others highlight
 * Processos.
 */
const ativa = location.pathname.startsWith('/documentos-processo') ? 'documentos' : 'processos';
function entrada(modulo, rotulo) {
  const link = el('a', rotulo);
  link.href = `painel.html?modulo=${modulo}`;
  if (modulo === ativa) {
    link.className = 'ativo';
    link.setAttribute('aria-current', 'page');
  }
  return link;
}
function logo() {
  const icone = el('img');
  icone.src = 'assets/vestorin-icon.png';
  // The image has empty alternative text because the name stands beside it.
  icone.alt = '';
  const bloco = el('div', void 0, 'logo ves-logo');
  bloco.append(icone, 'Vestorin');
  return bloco;
}
const coluna = el('nav', void 0, 'menu ves-sidebar');
coluna.setAttribute('aria-label', 'Menu principal');
coluna.append(logo());
for (const { titulo, links } of ENTRADAS) {
  coluna.append(el('h2', titulo, 'ves-nav-title'), ...links.map(([modulo, rotulo]) => entrada(modulo, rotulo)));
}
coluna.append(el('footer', 'Vestorin • Gestão Jurídica', 'ves-nota'));
document.body.prepend(coluna);
