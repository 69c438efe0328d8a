import { el } from '../base/elementos.js';

/** The menu of the pages beside the panel; each entry is a link back into it. */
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
] as const;

const ativa = location.pathname.startsWith('/documentos-processo') ? 'documentos' : 'processos';

function entrada(modulo: string, rotulo: string): HTMLElement {
  const link = el('a', rotulo);
  link.href = `painel.html?modulo=${modulo}`;
  if (modulo === ativa) {
    link.className = 'ativo';
    link.setAttribute('aria-current', 'page');
  }
  return link;
}

function logo(): HTMLElement {
  const icone = el('img');
  icone.src = 'assets/vestorin-icon.png';
  icone.alt = '';
  const bloco = el('div', undefined, 'logo ves-logo');
  bloco.append(icone, 'Vestorin');
  return bloco;
}

const coluna = el('nav', undefined, 'menu ves-sidebar');
coluna.setAttribute('aria-label', 'Menu principal');
coluna.append(logo());
for (const { titulo, links } of ENTRADAS) {
  coluna.append(el('h2', titulo, 'ves-nav-title'), ...links.map(([modulo, rotulo]) => entrada(modulo, rotulo)));
}
coluna.append(el('footer', 'Vestorin • Gestão Jurídica', 'ves-nota'));
document.body.prepend(coluna);
