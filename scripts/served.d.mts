export function build(output: string, more?: string[], settings?: Record<string, string>): void
export function serve(output: string, more?: string[]): Promise<{ url: string; close(): void }>
