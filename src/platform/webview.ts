/** A web page inside a page. A shell puts its native view in the same place. */
export { default as WebView } from './webview/WebView.vue'
