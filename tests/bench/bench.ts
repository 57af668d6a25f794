import type { Browser, BrowserContext, BrowserContextOptions, CDPSession, Page } from 'playwright-core'

/** One line of the table. `bare` is the same thing done by a page of the same kit with nothing around it. */
export interface Row {
  what: string
  unit: 'ms' | 'KB' | 'MB' | '%' | ''
  value: number
  bare?: number
  /** Fails the measurement when it is exceeded. */
  most?: number
  /** The same, as a multiple of the bare page's figure. */
  mostTimes?: number
}

export interface Tools {
  browser: Browser
  appUrl: string
  /** The same app with the pages of `src/dev`. */
  devUrl: string
  bareUrl: string
  /** A fresh phone of 375 × 812 whose processor is slowed four times; nothing is in its cache. */
  openPhone(
    options?: BrowserContextOptions,
  ): Promise<{ page: Page; context: BrowserContext; cdp: CDPSession }>
  /** The best of several runs: whatever else the machine does only ever adds. */
  quickest(run: () => Promise<number>, runs?: number): Promise<number>
}

/** Each file beside this one measures a topic and exports its measurement by default. */
export type Bench = (tools: Tools) => Promise<Row[]>
