import type { DiagnosticoIntegracoes } from '../shared/research/pesquisa.js';

/**
 * What the links to the courts cover, as they are programmed. Whether a court answers now, only a search can tell.
 */
export function obter({ datajudLaboratorio = false } = {}): DiagnosticoIntegracoes {
  return {
    aviso:
      'Situação da integração no Vestorin, não diagnóstico de disponibilidade da fonte. Somente resultados de consulta real confirmam que um tribunal respondeu.',
    atualizacao: 'V5.2-021 — revisão de cobertura (homologação local)',
    linhas: [
      {
        nome: 'PJe',
        situacao: 'Parcial',
        detalhe:
          'Publicações do DJEN disponíveis para consulta pontual. Metadados públicos podem ser consultados via DataJud somente no laboratório habilitado. Com o acesso do próprio advogado (MNI), cadastrado em Configurações e backup, vêm também partes, movimentações e intimações pendentes; autos e documentos não.',
        dependencia:
          'Acesso técnico autorizado e credenciais institucionais/usuário conforme operação. Não presumir 2FA obrigatório em todos os tribunais.',
      },
      {
        nome: 'eproc',
        situacao: 'Parcial',
        detalhe:
          'Consulta pontual experimental do TJMRS (ambiente eproc/Justiça Militar RS). O DataJud laboratório pode retornar metadados de outros tribunais. Acesso autenticado a autos e documentos eproc não está integrado.',
        dependencia: 'Conector e autorização específicos de cada tribunal e modalidade.',
      },
      {
        nome: 'e-SAJ',
        situacao: 'Parcial',
        detalhe:
          'A consulta pública é lida na página do tribunal. O serviço de consulta que o TJAM publica para programas (WSDL) não está integrado; documentos do e-SAJ também não.',
        dependencia: 'Implementar SOAP/WSDL conforme contrato público e validar termos e respostas reais.',
      },
      {
        nome: 'Projudi',
        situacao: 'Pendente',
        detalhe:
          'TJAM publica web service de consulta PROJUDI sem autenticação prévia. O adaptador ainda não foi implementado; não há cobertura nacional Projudi.',
        dependencia: 'Implementar e homologar WSDL por modalidade de pesquisa; revisar uso comercial.',
      },
      {
        nome: 'Busca por OAB',
        situacao: 'Parcial',
        detalhe:
          'Consulta pontual de comunicações por OAB/UF no DJEN já disponível. Não encontra automaticamente todos os processos da inscrição. TJAM anuncia consulta processual por OAB em web service ainda não integrado.',
        dependencia: 'Integrar fontes oficiais de descoberta por OAB e validar homônimos, cobertura e permissões.',
      },
      {
        nome: 'DJEN — publicações',
        situacao: 'Parcial',
        detalhe:
          'Consulta pontual e comparação local disponíveis. Não há captura garantida 24 horas com aplicativo desligado, nem garantia de intimações de outros sistemas.',
        dependencia: 'Servidor central e agendador para monitoramento contínuo; revisar cobertura e permissões.',
      },
      {
        nome: 'APIs próprias de tribunais',
        situacao: 'Parcial',
        detalhe:
          'TJ Militar do RS: CPF/CNPJ/CNJ; TRE-AP: CNJ. Conectores experimentais por requisição explícita. TJAM, TRE-PA e TJPR possuem interfaces oficiais documentadas, ainda não integradas.',
        dependencia:
          'Homologação da resposta real e condições de uso em cada tribunal; não equivale a consulta nacional por CPF.',
      },
      {
        nome: 'DataJud (CNJ)',
        ...(datajudLaboratorio ? LABORATORIO_ATIVO : LABORATORIO_DESATIVADO),
        dependencia:
          'Portaria CNJ 374/2026: uso não comercial; requer autorização jurídica suficiente para disponibilizar a clientes pagantes.',
      },
      {
        nome: 'Monitoramento 24 h',
        situacao: 'Pendente',
        detalhe:
          'O monitoramento de fontes é um protótipo local enquanto o aplicativo está aberto. Não opera com o computador desligado.',
        dependencia:
          'Backend hospedado, fila persistente, limites de requisições, auditoria e alertas de indisponibilidade.',
      },
    ],
    fontesDocumentadas: [
      {
        nome: 'TJAM — web services SAJ e Projudi',
        situacao: 'Documentado, pendente de integração',
        url: 'https://www.tjam.jus.br/',
      },
      {
        nome: 'TRE-PA — API REST para consulta processual',
        situacao: 'Documentado, pendente de integração',
        url: 'https://www.tre-pa.jus.br/',
      },
      {
        nome: 'TJPR — SCMPP para movimentos públicos',
        situacao: 'Norma de 2026 permite acesso sem cadastro, endpoint técnico ainda a confirmar',
        url: 'https://www.tjpr.jus.br/',
      },
      {
        nome: 'TJRJ — MNI e dados abertos auxiliares',
        situacao: 'Credenciamento para operações MNI a verificar',
        url: 'https://www.tjrj.jus.br/',
      },
      {
        nome: 'CNJ — MNI/PJe',
        situacao: 'Integração de acesso restrito, não equivale a API de dados livre',
        url: 'https://docs.pje.jus.br/',
      },
      {
        nome: 'CNJ — regras da API DataJud',
        situacao: 'Regras comerciais restritivas aplicáveis',
        url: 'https://atos.cnj.jus.br/',
      },
    ],
  };
}

const LABORATORIO_ATIVO = {
  situacao: 'Laboratório ativo',
  detalhe:
    'Conector de metadados e movimentos públicos por número CNJ configurado e habilitado APENAS nesta execução de testes não comerciais. Não pesquisa CPF/CNPJ/OAB; a resposta real ainda precisa ser homologada.',
};
const LABORATORIO_DESATIVADO = {
  situacao: 'Laboratório desativado',
  detalhe:
    'Conector já programado na V5.2-020, mas não habilitado nesta execução. Para testar, use INICIAR-DATAJUD-TESTES.bat. Não equivale a uma integração comercial autorizada.',
};
