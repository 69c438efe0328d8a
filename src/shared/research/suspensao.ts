/** How movements tell, without accents and in lower case, that a suspension is over. */
export const FIM_DA_SUSPENSAO =
  '(?:(?:levantad|revogad|cessad|encerrad)[ao]s? (?:[ao] )?|(?:levantamento|encerramento|fim|revogacao) d[aeo] )(?:suspensao|sobrestamento|causa suspensiva)|dessobrestamento';
