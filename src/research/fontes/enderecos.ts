/** Where the outside services stand. */
export const ENDERECOS = {
  /** The national gazette's communications. */
  djen: 'https://comunicaapi.pje.jus.br',
  portalDjen: 'https://comunica.pje.jus.br/',
  brasilApi: 'https://brasilapi.com.br',
  cnpja: 'https://open.cnpja.com',
  minhaReceita: 'https://minhareceita.org',
  bancoCentral: 'https://api.bcb.gov.br',
  /** The Chamber of Deputies: its open data, and the site that people read. */
  camara: 'https://dadosabertos.camara.leg.br',
  siteCamara: 'https://www.camara.leg.br',
  /** The court statistics search. */
  datajud: 'https://api-publica.datajud.cnj.jus.br',
  /** The paid services. */
  judit: 'https://requests.prod.judit.io',
  escavador: 'https://api.escavador.com',
  viaCep: 'https://viacep.com.br',
} as const;
