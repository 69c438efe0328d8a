/**
 * Lists a department's manager ids without duplicates or empty values.
 */
const gestoresDe = ({ gestorId, gestoresIds }) =>
  [.../* @__PURE__ */ new Set([gestorId, ...(gestoresIds ?? [])])].filter(Boolean);
const funcaoDeGestor = (funcao) => /\bgestor(a|es|as)?\b/i.test(funcao);

export { funcaoDeGestor, gestoresDe };
