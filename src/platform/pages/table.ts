/** Every page's loader. It grows with the app, so it is a file of its own that the login doesn't wait for. */
export const pageFiles = {
  ...import.meta.glob(['/src/**/*.page.vue', '!/src/dev/**']),
  // Not in the app that is handed out, but in the one that the tests open.
  ...(import.meta.env.MODE !== 'production' && import.meta.glob('/src/dev/**/*.page.vue')),
}
