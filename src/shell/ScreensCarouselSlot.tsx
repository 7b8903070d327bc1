import { latePart } from './late-part';

/** Shows the welcome, the news and the advertisements of the service when they are due, on every page. */
export const ScreensCarouselSlot = latePart(() =>
  import('./carousel/ScreensCarousel').then((module) => module.ScreensCarousel),
);
