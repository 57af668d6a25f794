const themes: Record<string, string> = { A: 'red', B: 'orange', C: 'blue', D: 'seaBlue', E: 'gray' }

/** The tag colour of a grade, from hot (A) to cold (E). Later letters are grey, numbered levels orange. */
export function intentLevelTheme(level: unknown): string {
  const grade = String(level ?? '').toUpperCase()
  return themes[grade] ?? (/^\d+$/.test(grade) ? 'orange' : 'gray')
}
