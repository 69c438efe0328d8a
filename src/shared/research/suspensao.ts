/** How movements tell, without accents and in lower case, that a suspension is over. */
export const FIM_DA_SUSPENSAO =
  '(?:levantad|revogad|cessad|encerrad)[ao]s? (?:a )?(?:suspensao|sobrestamento)|(?:levantamento|fim|revogacao) d[ao] (?:suspensao|sobrestamento)|dessobrestamento';
