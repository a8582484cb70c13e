import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'

export const withoutSpaces = (text: string): string => text.replace(/\s/g, '')

/** The texts of each page of a PDF, in their order, without spaces. */
export async function readTexts(pdf: Uint8Array): Promise<string[]> {
  const document = await getDocument({ data: pdf.slice(), verbosity: 0 }).promise
  const texts: string[] = []
  for (let number = 1; number <= document.numPages; number++) {
    const { items } = await (await document.getPage(number)).getTextContent()
    texts.push(withoutSpaces(items.map(item => ('str' in item ? item.str : '')).join('')))
  }
  return texts
}
