/** How movements tell, without accents and in lower case, that a suspension is over. */
export const FIM_DA_SUSPENSAO =
  '(?:(?:levantad|revogad|cessad|encerrad)[ao]s? (?:[ao] )?|(?:levantamento|encerramento|termino|fim|revogacao) d[aeo] |retirad[ao]s? d[ao] )(?:suspensao|sobrestamento|causa suspensiva)|dessobrest|(?:retomad|reativ)\\w* (?:d?[ao]s? )?(?:(?:curso|andamento) d[ao]s? )?(?:processo|feito|autos) (?:suspens|sobrest)';
