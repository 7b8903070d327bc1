import { lateExtra } from '../ui/layers/late';

/** Shows the service's welcome, news and advertisements on every page when they are due. */
export const ScreensCarouselSlot = lateExtra(() =>
  import('./carousel/ScreensCarousel').then((module) => module.ScreensCarousel),
);
