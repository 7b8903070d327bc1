import { lateExtra } from '../ui/layers/late';

/** Shows the welcome, the news and the advertisements of the service when they are due, on every page. */
export const ScreensCarouselSlot = lateExtra(() =>
  import('./carousel/ScreensCarousel').then((module) => module.ScreensCarousel),
);
