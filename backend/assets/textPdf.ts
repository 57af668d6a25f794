/**
 * Writes a PDF by hand: text is cut into lines and pages, these become numbered objects, and the
 * file ends with an index of their byte positions. The text is stored as ASCII hex, so string
 * lengths equal byte counts.
 */
const lineLength = 40
const linesPerPage = 36

/**
 * The font's encoding reads two bytes a character, high byte first: 中 becomes 4e2d.
 */
const hex = (text: string) => Buffer.from(text, 'utf16le').swap16().toString('hex')

/** A plain A4 document. It uses the Chinese font that PDF readers supply, so none is embedded. */
export function textPdf(text: string): string {
  // 90 characters give lines of 40, 40 and 10. An empty line matches nothing and is kept as a
  // blank one.
  const lines = text.split('\n').flatMap(line => line.match(new RegExp(`.{1,${lineLength}}`, 'g')) ?? [''])
  const pages = Array.from({ length: Math.ceil(lines.length / linesPerPage) }, (_, page) =>
    lines.slice(page * linesPerPage, (page + 1) * linesPerPage),
  )
  const descriptor =
    '<< /Type /FontDescriptor /FontName /STSong-Light /Flags 6 /FontBBox [0 -200 1000 900] /ItalicAngle 0 /Ascent 880 /Descent -120 /CapHeight 880 /StemV 80 >>'
  const font = `<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 2 >> /W [1 95 500] /FontDescriptor ${descriptor} >>`
  // Position decides the object number: 1 to 3 are fixed, then page 0 takes 4 with its text in 5,
  // page 1 takes 6 and 7. The references count on this.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, page) => `${4 + 2 * page} 0 R`).join(' ')}] >>`,
    `<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UCS2-H /DescendantFonts [${font}] >>`,
    ...pages.flatMap((shown, page) => {
      const stream = `BT /F1 12 Tf 20 TL 56 780 Td ${shown.map(line => `<${hex(line)}> Tj T*`).join(' ')} ET`
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Resources << /Font << /F1 3 0 R >> >> /Contents ${5 + 2 * page} 0 R >>`,
        `<< /Length ${stream.length} >>\nstream\n${stream}\nendstream`,
      ]
    }),
  ]
  let file = '%PDF-1.4\n'
  let index = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`
  objects.forEach((object, at) => {
    // The offset must be noted before the object is added.
    index += `${String(file.length).padStart(10, '0')} 00000 n \n`
    file += `${at + 1} 0 obj\n${object}\nendobj\n`
  })
  return `${file}${index}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`
}
