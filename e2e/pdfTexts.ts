import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs'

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

interface PdfPicture {
  width: number
  height: number
  data: Uint8Array
}

/** The size of each picture on a page of a PDF, and the colour in its middle. */
export async function readPictures(pdf: Uint8Array, number = 1) {
  const document = await getDocument({ data: pdf.slice(), verbosity: 0 }).promise
  const page = await document.getPage(number)
  const { fnArray, argsArray } = await page.getOperatorList()
  const names = argsArray.filter((_, index) => fnArray[index] === OPS.paintImageXObject)
  return Promise.all(
    names.map(async ([name]) => {
      const { width, height, data } = await new Promise<PdfPicture>(resolve =>
        page.objs.get(name, resolve),
      )
      const middle = Math.floor((height / 2) * width + width / 2)
      const bytes = data.length / width / height
      return { width, height, color: [...data.slice(middle * bytes, middle * bytes + 3)] }
    }),
  )
}
