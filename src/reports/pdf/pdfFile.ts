import {
  PDFContext,
  PDFCrossRefStream,
  type PDFDict,
  PDFHeader,
  PDFName,
  PDFNumber,
  type PDFObject,
  PDFObjectStream,
  PDFRawStream,
  type PDFRef,
  PDFStream,
  PDFTrailer,
} from '@cantoo/pdf-lib'
import { zlibSync } from 'fflate'

/** Small objects are written this many at a time. */
const GROUP = 100

/** A value of the file, written as JavaScript has it; a text is a name. */
type Value = string | number | PDFObject | readonly Value[] | Entries
export interface Entries {
  [name: string]: Value
}

const encoder = new TextEncoder()

/** Where each object of the file stands. */
type Place = { ref: PDFRef; offset: number } | { ref: PDFRef; group: PDFRef; index: number }

/**
 * A PDF that is written as it grows: what is complete leaves the memory. Only its fonts, and where
 * each page stands, are kept to the end.
 */
export class PdfFile {
  /** Makes objects. None stays in it longer than `writeAll` takes. */
  readonly context = PDFContext.create()
  private readonly places: Place[] = []
  private readonly waiting: [PDFRef, PDFObject][] = []
  private readonly pages: PDFRef[] = []
  private readonly tree = this.context.nextRef()
  private readonly resources = this.context.nextRef()
  private size = 0

  constructor(private readonly write: (bytes: Uint8Array<ArrayBuffer>) => void) {
    const header = PDFHeader.forVersion(1, 7)
    this.append(header, '\n')
  }

  get pageCount(): number {
    return this.pages.length
  }

  /** `filter` names what the contents are packed with already. */
  addStream(contents: Uint8Array, dictionary: Entries = {}, filter?: 'DCTDecode'): PDFRef {
    const ref = this.context.nextRef()
    const entries = { ...dictionary, Filter: filter ?? 'FlateDecode' }
    const packed = filter ? contents : zlibSync(contents)
    this.writeObject(ref, PDFRawStream.of(this.context.obj(entries) as PDFDict, packed))
    return ref
  }

  addPage(contents: string, width: number, height: number): void {
    const page = this.context.obj({
      Type: 'Page',
      Parent: this.tree,
      MediaBox: [0, 0, width, height],
      Contents: this.addStream(encoder.encode(contents)),
    })
    const ref = this.context.nextRef()
    this.pages.push(ref)
    this.keep(ref, page)
  }

  /** Writes what was made in `context`. */
  writeAll(): void {
    for (const [ref, object] of this.context.enumerateIndirectObjects()) {
      this.context.delete(ref)
      this.keep(ref, object)
    }
  }

  /** `resources` are what the pages call by name. */
  finish(resources: Entries): void {
    const { context, tree } = this
    this.writeAll()
    this.keep(this.resources, context.obj(resources))
    const { pages } = this
    this.keep(
      tree,
      context.obj({ Type: 'Pages', Kids: pages, Count: pages.length, Resources: this.resources }),
    )
    const catalog = context.nextRef()
    this.keep(catalog, context.obj({ Type: 'Catalog', Pages: tree }))
    this.writeGroup()
    this.writeEnd(catalog)
  }

  private keep(ref: PDFRef, object: PDFObject): void {
    if (object instanceof PDFStream) {
      this.writeObject(ref, object)
      return
    }
    this.waiting.push([ref, object])
    if (this.waiting.length >= GROUP) this.writeGroup()
  }

  private writeGroup(): void {
    if (this.waiting.length === 0) return
    const group = this.context.nextRef()
    const objects = this.waiting.splice(0)
    for (const [index, [ref]] of objects.entries()) this.places.push({ ref, group, index })
    this.writeObject(group, PDFObjectStream.withContextAndObjects(this.context, objects))
  }

  private writeObject(ref: PDFRef, object: PDFObject): void {
    this.places.push({ ref, offset: this.size })
    this.append(`${ref.objectNumber} 0 obj\n`, object, '\nendobj\n')
  }

  private writeEnd(catalog: PDFRef): void {
    const { context } = this
    const ref = context.nextRef()
    const places: Place[] = [...this.places, { ref, offset: this.size }]
    places.sort((a, b) => a.ref.objectNumber - b.ref.objectNumber)
    const entries = context.obj({ Root: catalog }) as PDFDict
    entries.set(PDFName.of('Size'), PDFNumber.of(context.largestObjectNumber + 1))
    const table = PDFCrossRefStream.create(entries)
    for (const place of places) {
      if ('offset' in place) table.addUncompressedEntry(place.ref, place.offset)
      else table.addCompressedEntry(place.ref, place.group, place.index)
    }
    const start = this.size
    this.append(`${ref.objectNumber} 0 obj\n`, table, '\nendobj\n')
    this.append(PDFTrailer.forLastCrossRefSectionOffset(start))
  }

  private append(...parts: (string | Pick<PDFObject, 'sizeInBytes' | 'copyBytesInto'>)[]): void {
    for (const part of parts) {
      let bytes: Uint8Array<ArrayBuffer>
      if (typeof part === 'string') bytes = encoder.encode(part)
      else {
        bytes = new Uint8Array(part.sizeInBytes())
        part.copyBytesInto(bytes, 0)
      }
      this.size += bytes.length
      this.write(bytes)
    }
  }
}
