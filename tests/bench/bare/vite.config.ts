/*
 * Takes its own folder as root and builds for ES2022.
 */
import { defineConfig } from 'vite'

export default defineConfig({ root: import.meta.dirname, build: { target: 'es2022' } })
