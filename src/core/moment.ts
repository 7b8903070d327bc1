/** A place in the order of what happens on this page. It is no time, because clocks are rounded and may be set back. */
export type Moment = number & { readonly [isMoment]: true };

declare const isMoment: unique symbol;

let latest = 0;

/** The present moment, later than all before it. Note it when asking the service: `const askedAt = moment();` */
export const moment = (): Moment => (latest += 1) as Moment;
