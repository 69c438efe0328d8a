const ENTIDADES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
};

/** Text as it stands in XML and HTML, without the characters that XML has no way to write. */
export const escaparXml = (texto: string): string =>
  texto.replace(
    /[&<>"'\x00-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]|\p{Surrogate}/gu,
    (caractere) => ENTIDADES[caractere] ?? '',
  );
