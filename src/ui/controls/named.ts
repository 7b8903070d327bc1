/** For an element whose tooltip says nothing new. Screen readers would read it after the name as a description. */
export const SAID_ONCE = { 'aria-description': '' };

/** The name of a button that shows only a picture or a sign. It is the tooltip, too. */
export const named = (name: string) => ({ title: name, 'aria-label': name, ...SAID_ONCE });
