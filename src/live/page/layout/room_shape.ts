/** From this width on, the picture is in a card with the chat beside it. */
export const wideScreen = matchMedia('(width >= 1000px)');
export const landscapeScreen = matchMedia('(orientation: landscape)');
