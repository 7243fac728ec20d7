export default {
  // Downloaded files come from the service worker. Where it doesn't run yet there is none, rather than the app's page.
  '/_files': { target: 'http://localhost', bypass: () => false },
};
