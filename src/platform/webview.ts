/** A web page inside a page. A shell puts its native view in the same place. */
export { default as WebView } from './webview/WebView.vue'

/** By ref; false before the page has loaded. */
export interface WebViewHandle {
  post(message: unknown): boolean
}
