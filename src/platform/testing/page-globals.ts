/** Unit tests run without a page. This is what the code finds in every page, so that it need not ask whether it is there. */

const page = {
  location: new URL('http://localhost:3000/'),
  // Whether there is a network is for each test to say.
  navigator: { userAgent: '' },
  document: Object.assign(new EventTarget(), { visibilityState: 'visible', hasFocus: () => true, cookie: '' }),
};

for (const [name, value] of Object.entries(page)) {
  Object.defineProperty(globalThis, name, { value, configurable: true, writable: true });
}
