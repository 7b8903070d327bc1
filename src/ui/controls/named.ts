/**
 * The name of a button that shows only a picture or a sign. It is the tooltip, too. Screen readers would read the tooltip
 * after the name as a description.
 */
export const named = (name: string) => ({ title: name, 'aria-label': name, 'aria-description': '' });
