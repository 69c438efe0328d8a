/*
 * Builds the parts of a Word package as XML strings and hands them, with the bytes of the
 * pictures, to compactar, whose result gerar returns. The text passes through formaDoTexto, which
 * gives each line a part to play, then blocosDe, which turns blank lines into spacing, then
 * linhaDoTexto, which picks type and spacing by that part. Body, header, footer and pictures are
 * tied together only by relationship ids such as rIdHeader, rIdLogo and rIdSig, so an id changed
 * where it is used must also change in the relationship list. Pictures are read and checked before
 * any part is built.
 */
import { compactar } from '../../formats/compactar.js';
import { escaparXml } from '../../formats/escapar-xml.js';
import { corHex, MAIOR_ASSINATURA, MAIOR_LOGO } from '../../shared/documents/identidade.js';
import { type Imagem, lerImagem, type Tamanho, tamanhoDe } from '../identidade/imagem.js';
import { formaDoTexto, type Linha } from './forma-do-texto.js';
import { LEGENDA_DA_ASSINATURA, type Timbre } from './timbre.js';

/** Lengths are in twentieths of a point, those of pictures in EMU, sizes of type in half points. */

const PRINCIPAL = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
/**
 * Serves twice: as the namespace of the r prefix and as the beginning of each relationship's type
 * in relacoes.
 */
const RELACOES = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const DESENHO = 'http://schemas.openxmlformats.org/drawingml/2006';
const PACOTE = 'http://schemas.openxmlformats.org/package/2006';
const ESPACOS = `xmlns:w="${PRINCIPAL}" xmlns:r="${RELACOES}"`;
/** How large a picture's pixel is where nothing else is said. */
const PIXEL = 9525;

const XML = '<?xml version="1.0" encoding="UTF-8"?>';
const XML_AUTONOMO = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';

interface Letra {
  fonte?: string;
  negrito?: boolean;
  cor?: string;
  tamanho?: number;
}

/**
 * A text with line breaks stays one run, with w:br between its pieces; this is how a line to sign
 * on and the name below it share a paragraph. The properties stand in the order that the schema
 * sets. Only the text is escaped, so font and colour must already be fit for an attribute.
 */
function trecho(texto: string, { fonte, negrito, cor, tamanho }: Letra): string {
  const letra =
    (fonte ? `<w:rFonts w:ascii="${fonte}" w:hAnsi="${fonte}"/>` : '') +
    (negrito ? '<w:b/>' : '') +
    (cor ? `<w:color w:val="${cor}"/>` : '') +
    (tamanho ? `<w:sz w:val="${tamanho}"/>` : '');
  // Without xml:space Word drops spaces at either end of a piece, and the footer's ' · ' would
  // stick to the name before it.
  const linhas = texto.split('\n').map((linha) => `<w:t xml:space="preserve">${escaparXml(linha)}</w:t>`);
  return `<w:r><w:rPr>${letra}</w:rPr>${linhas.join('<w:br/>')}</w:r>`;
}

interface Forma {
  alinhamento?: 'left' | 'right' | 'center' | 'both';
  recuo?: number;
  antes?: number;
  depois?: number;
  /** Stays whole, on the same page as what follows. */
  junto?: true;
  /** Stays on the same page as what follows. */
  comProximo?: true;
  negrito?: true;
}

/**
 * With the rule "auto" a line is counted in 240ths, so 360 is one and a half lines.
 */
const ESPACAMENTO = 'w:line="360" w:lineRule="auto"';

/** The format fixes the order of what stands in the properties. */
function paragrafo(conteudo: string, forma: Forma, espacamento = ''): string {
  // Room above and below is written even when it is 0, so that it doesn't fall back on a default;
  // an indent of 0 is left out.
  const { alinhamento, recuo, antes = 0, depois = 0, junto, comProximo } = forma;
  const propriedades =
    (junto || comProximo ? '<w:keepNext/>' : '') +
    (junto ? '<w:keepLines/>' : '') +
    `<w:spacing w:before="${antes}" w:after="${depois}" ${espacamento}/>` +
    (recuo ? `<w:ind w:firstLine="${recuo}"/>` : '') +
    (alinhamento ? `<w:jc w:val="${alinhamento}"/>` : '');
  return `<w:p><w:pPr>${propriedades}</w:pPr>${conteudo}</w:p>`;
}

const COMUM: Forma = { alinhamento: 'both', recuo: 624, depois: 80 };
/**
 * The parts of the ending form a chain: ultimo holds to the next paragraph, and each fecho or
 * regra holds to the one after it. Taking comProximo or junto from one of them lets a page end at
 * that point.
 */
const FORMAS: Readonly<Record<Linha['papel'], Forma>> = {
  titulo: { alinhamento: 'center', antes: 120, depois: 220, comProximo: true },
  inicio: { alinhamento: 'left', comProximo: true, negrito: true },
  secao: { alinhamento: 'left', antes: 180, depois: 80, comProximo: true, negrito: true },
  paragrafo: COMUM,
  ultimo: { ...COMUM, depois: 240, comProximo: true },
  fecho: { alinhamento: 'center', depois: 80, junto: true },
  regra: { alinhamento: 'center', depois: 80, junto: true },
};

/** Above what stands apart at the end; a line to sign on needs room for the hand. */
const DISTANCIAS: Readonly<Partial<Record<Linha['papel'], number>>> = { fecho: 240, regra: 560 };

/** How high a blank line is: half a line, and a whole one in the head of a petition. */
const alturaVazia = ({ papel }: Linha): number => (papel === 'inicio' ? 450 : 180);

interface Bloco extends Linha {
  /** The room that blank lines leave above it. */
  acima: number;
}

/**
 * What becomes a paragraph. LibreOffice breaks a page at its 26th paragraph, whatever is to stay together there: so blank
 * lines are room above the next one, and whoever signs is one paragraph with the line above his name.
 */
function blocosDe(linhas: readonly Linha[]): Bloco[] {
  const blocos: Bloco[] = [];
  let acima = 0;
  // Text, two blank lines and text give two blocks, the second with 360 above it. Blank lines
  // after the last text add to acima but reach no block, so they vanish.
  for (const linha of linhas) {
    const anterior = blocos.at(-1);
    if (!linha.texto.trim()) acima += alturaVazia(linha);
    else if (anterior?.papel === 'regra' && linha.papel === 'fecho' && !linha.afastada) {
      // The joined block keeps the part regra, so a further line directly below the name, such as
      // a registration number, joins it too. The change touches the copy pushed below, not the
      // line that was passed in.
      anterior.texto += `\n${linha.texto}`;
    } else {
      blocos.push({ ...linha, acima });
      acima = 0;
    }
  }
  return blocos;
}

function linhaDoTexto(linha: Bloco, cor: string): string {
  const { antes = 0, ...comum } = FORMAS[linha.papel];
  // Where DISTANCIAS has a value for a line that stands apart, it replaces the sum instead of
  // adding to it. Otherwise the blank lines add up: a secao after two of them gets 180 + 360 =
  // 540.
  const forma: Forma = { ...comum, antes: (linha.afastada && DISTANCIAS[linha.papel]) || antes + linha.acima };
  if (linha.papel === 'titulo') {
    return paragrafo(trecho(linha.texto, { fonte: 'Arial', negrito: true, cor, tamanho: 26 }), forma);
  }
  const letra = { fonte: 'Times New Roman', negrito: forma.negrito, tamanho: 24 };
  return paragrafo(trecho(linha.texto, letra), forma, ESPACAMENTO);
}

/** As large as the picture is, within the box that it has. */
function encaixar(imagem: Imagem, largura: number, altura: number): Tamanho {
  const tamanho = tamanhoDe(imagem);
  // A picture whose size can't be told fills the whole box, whatever its proportions.
  if (!tamanho) return { largura, altura };
  // One factor for both sides keeps the proportions, and PIXEL as its ceiling keeps a small
  // picture from being enlarged. A signature of 600 by 100 pixels in its box gives min(9525, 3810,
  // 7620) = 3810, so it comes out at 2,286,000 by 381,000.
  const pixel = Math.min(PIXEL, largura / tamanho.largura, altura / tamanho.altura);
  return { largura: Math.round(tamanho.largura * pixel), altura: Math.round(tamanho.altura * pixel) };
}

/**
 * The relationship id is looked up in the part where the run is placed: rIdSig among those of the
 * body, rIdLogo among those of the header. The size is written twice, for the frame and for the
 * picture in it, and the two must agree.
 */
function desenho(relacao: string, nome: string, { largura, altura }: Tamanho): string {
  const identificacao = `id="1" name="${escaparXml(nome)}"`;
  return (
    `<w:r><w:drawing><wp:inline xmlns:wp="${DESENHO}/wordprocessingDrawing" distT="0" distB="0" distL="0" distR="0">` +
    `<wp:extent cx="${largura}" cy="${altura}"/><wp:docPr ${identificacao}/>` +
    `<a:graphic xmlns:a="${DESENHO}/main"><a:graphicData uri="${DESENHO}/picture"><pic:pic xmlns:pic="${DESENHO}/picture">` +
    `<pic:nvPicPr><pic:cNvPr ${identificacao}/><pic:cNvPicPr/></pic:nvPicPr>` +
    `<pic:blipFill><a:blip r:embed="${relacao}"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill>` +
    `<pic:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="${largura}" cy="${altura}"/></a:xfrm>` +
    '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom></pic:spPr></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>'
  );
}

/**
 * The header's height is estimated from the number of characters, since nothing here measures
 * type. A name of 60 and a contact of 80 take two lines each: 1850 + 700 + 360 = 2910. The floor
 * of 1950 counts only when both are empty.
 */
function margens({ nomeEscritorio: nome, contato, rodape }: Timbre): string {
  const linhasDoNome = Math.ceil(nome.length / 45);
  const linhasDoContato = Math.ceil(contato.length / 65);
  const acima = Math.max(1950, 1850 + 350 * linhasDoNome + 180 * linhasDoContato);
  const abaixo = nome.length + rodape.length + contato.length > 165 ? 1800 : 1350;
  return `<w:pgMar w:top="${acima}" w:right="1134" w:bottom="${abaixo}" w:left="1701" w:header="600" w:footer="600" w:gutter="0"/>`;
}

function documento(titulo: string, corpo: string, assinatura: Imagem | undefined, timbre: Timbre, cor: string): string {
  const paragrafos = blocosDe(formaDoTexto(titulo, corpo)).map((bloco) => linhaDoTexto(bloco, cor));
  // Picture and caption follow the last block in the form of the ending, so a signature block
  // right before them is held on the same page.
  if (assinatura) {
    const figura = desenho('rIdSig', 'Assinatura visual', encaixar(assinatura, 2_286_000, 762_000));
    paragrafos.push(
      paragrafo(figura, FORMAS.fecho),
      paragrafo(trecho(LEGENDA_DA_ASSINATURA, { fonte: 'Arial', cor: '5B6B7E', tamanho: 16 }), FORMAS.fecho),
    );
  }
  // The section's properties must be the last child of the body, and the references come before
  // the page size, here A4.
  const secao =
    '<w:sectPr><w:headerReference w:type="default" r:id="rIdHeader"/><w:footerReference w:type="default" r:id="rIdFooter"/>' +
    `<w:pgSz w:w="11906" w:h="16838"/>${margens(timbre)}</w:sectPr>`;
  return `${XML_AUTONOMO}<w:document ${ESPACOS}><w:body>${paragrafos.join('')}${secao}</w:body></w:document>`;
}

/**
 * Unlike other lengths here, a border's thickness is in eighths of a point, so 14 is 1.75 points,
 * and its distance is in whole points.
 */
const borda = (lado: string, tamanho: number, cor: string, distancia = 0): string =>
  `<w:${lado} w:val="single" w:sz="${tamanho}" w:space="${distancia}" w:color="${cor}"/>`;

const celula = (largura: number, conteudo: string): string =>
  `<w:tc><w:tcPr><w:tcW w:w="${largura}" w:type="dxa"/><w:vAlign w:val="center"/></w:tcPr>${conteudo}</w:tc>`;

/**
 * The columns of 2500 and 6500 make 9000, within the 9071 that the margins leave of the page
 * (11906 - 1701 - 1134). Grid and cells both state these widths, so they change together.
 */
function cabecalho({ nomeEscritorio, contato }: Timbre, cor: string, imagem: Imagem | undefined): string {
  const semBorda = (lado: string) => `<w:${lado} w:val="nil"/>`;
  const bordas = `${semBorda('top')}${semBorda('left')}${borda('bottom', 14, cor)}${['right', 'insideH', 'insideV'].map(semBorda).join('')}`;
  // A cell needs a paragraph even without a logo; the blank one keeps the left column in place.
  const logo = imagem
    ? desenho('rIdLogo', 'Logo do escritório', encaixar(imagem, 1_440_000, 540_000))
    : trecho(' ', {});
  const nome = trecho(nomeEscritorio, { fonte: 'Arial', negrito: true, cor, tamanho: 26 });
  // Placed only if there is a contact: an empty one makes the && below yield an empty string, and
  // no blank line appears under the name.
  const linhaDeContato = trecho(contato, { fonte: 'Arial', cor: '506176', tamanho: 18 });
  return (
    `${XML_AUTONOMO}<w:hdr ${ESPACOS}>${paragrafo(trecho(' ', { cor }), {})}` +
    `<w:tbl><w:tblPr><w:tblW w:w="0" w:type="auto"/><w:tblBorders>${bordas}</w:tblBorders><w:tblLayout w:type="fixed"/></w:tblPr>` +
    '<w:tblGrid><w:gridCol w:w="2500"/><w:gridCol w:w="6500"/></w:tblGrid><w:tr>' +
    celula(2500, paragrafo(logo, { alinhamento: 'left' })) +
    celula(
      6500,
      paragrafo(nome, { alinhamento: 'right' }) +
        (contato && paragrafo(linhaDeContato, { alinhamento: 'right', antes: 20 })),
    ) +
    '</w:tr></w:tbl></w:hdr>'
  );
}

function rodape({ nomeEscritorio, rodape: observacao, contato }: Timbre, cor: string): string {
  // A contact equal to the note is printed once, and empty texts go before the joining, so no
  // separator is left hanging: 'A' and 'B' give 'A · B', 'A' twice gives 'A'.
  const textos = [observacao, contato === observacao ? '' : contato].filter(Boolean);
  const texto = textos.join(' · ') || 'Documento elaborado no Vestorin';
  return (
    `${XML_AUTONOMO}<w:ftr xmlns:w="${PRINCIPAL}"><w:p><w:pPr><w:pBdr>${borda('top', 8, 'C8D4E5', 1)}</w:pBdr><w:spacing w:before="120"/></w:pPr>` +
    trecho(nomeEscritorio, { fonte: 'Arial', negrito: true, cor, tamanho: 16 }) +
    trecho((nomeEscritorio && ' · ') + texto, { fonte: 'Arial', cor: '5B6B7E', tamanho: 16 }) +
    '</w:p></w:ftr>'
  );
}

function lerFigura(endereco: string | null, nome: string, maximo: number): Imagem | undefined {
  // No picture is a valid choice; one that is given but can't be read, or exceeds the maximum,
  // stops the whole document with a message that names it.
  if (!endereco) return undefined;
  const imagem = lerImagem(endereco);
  if (!imagem) throw new Error(`${nome}: escolha uma imagem PNG ou JPEG`);
  if (imagem.bytes.length > maximo) throw new Error(`${nome}: a imagem é grande demais`);
  return imagem;
}

/**
 * Targets are relative to the folder of the part that owns the list, hence word/document.xml at
 * the root but header1.xml beside the document.
 */
const relacoes = (...itens: (readonly [id: string, tipo: string, destino: string])[]): string =>
  `${XML}<Relationships xmlns="${PACOTE}/relationships">${itens
    .map(([id, tipo, destino]) => `<Relationship Id="${id}" Type="${RELACOES}/${tipo}" Target="${destino}"/>`)
    .join('')}</Relationships>`;

const TIPOS = { png: 'image/png', jpg: 'image/jpeg' };

function tiposDeConteudo(figuras: readonly (Imagem | undefined)[]): string {
  // A package may declare an extension only once, so a logo and a signature that are both PNG
  // share one entry; absent pictures add none.
  const extensoes = new Set(figuras.flatMap((figura) => figura?.extensao ?? []));
  const padroes = [
    ['rels', 'application/vnd.openxmlformats-package.relationships+xml'],
    ['xml', 'application/xml'],
    ...[...extensoes].map((extensao) => [extensao, TIPOS[extensao]]),
  ];
  const partes = [
    ['document', 'document.main'],
    ['header1', 'header'],
    ['footer1', 'footer'],
  ];
  return (
    `${XML}<Types xmlns="${PACOTE}/content-types">` +
    padroes.map(([extensao, tipo]) => `<Default Extension="${extensao}" ContentType="${tipo}"/>`).join('') +
    partes
      .map(
        ([parte, tipo]) =>
          `<Override PartName="/word/${parte}.xml" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.${tipo}+xml"/>`,
      )
      .join('') +
    '</Types>'
  );
}

/** A Word document of a plain text, a paragraph a line, under the office's letterhead. */
export function gerar(titulo: string, corpo: string, imagem: string | null, timbre: Timbre): Buffer {
  const assinatura = lerFigura(imagem, 'Imagem de assinatura', MAIOR_ASSINATURA);
  const logo = lerFigura(timbre.logo, 'Logo do escritório', MAIOR_LOGO);
  // WordprocessingML takes a colour as six digits without the leading #.
  const cor = corHex(timbre.corPrimaria).slice(1);
  // Without a picture this name ends in "undefined", but both places that use it are guarded by
  // the same check on assinatura.
  const arquivoDaAssinatura = `media/assinatura.${assinatura?.extensao}`;
  const arquivoDoLogo = `media/logo.${logo?.extensao}`;

  const partes: [string, string | Buffer][] = [
    ['[Content_Types].xml', tiposDeConteudo([logo, assinatura])],
    ['_rels/.rels', relacoes(['rId1', 'officeDocument', 'word/document.xml'])],
    ['word/document.xml', documento(titulo, corpo, assinatura, timbre, cor)],
    ['word/header1.xml', cabecalho(timbre, cor, logo)],
    ['word/footer1.xml', rodape(timbre, cor)],
    [
      'word/_rels/document.xml.rels',
      relacoes(
        ['rIdHeader', 'header', 'header1.xml'],
        ['rIdFooter', 'footer', 'footer1.xml'],
        ...(assinatura ? ([['rIdSig', 'image', arquivoDaAssinatura]] as const) : []),
      ),
    ],
  ];
  // The header has a relationship list of its own, written only when there is a logo to point to.
  if (logo) {
    partes.push(
      [`word/${arquivoDoLogo}`, logo.bytes],
      ['word/_rels/header1.xml.rels', relacoes(['rIdLogo', 'image', arquivoDoLogo])],
    );
  }
  if (assinatura) partes.push([`word/${arquivoDaAssinatura}`, assinatura.bytes]);
  return compactar(partes);
}
