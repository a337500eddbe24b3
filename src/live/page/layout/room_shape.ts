/** From this width on the picture stands in a card, with the conversation beside it. */
export const wideScreen = matchMedia('(width >= 1000px)');
export const landscapeScreen = matchMedia('(orientation: landscape)');
