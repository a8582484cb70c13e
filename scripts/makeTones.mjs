// Makes the app's tones: `node scripts/makeTones.mjs` writes them to assets/sounds.
import { mkdir, writeFile } from 'node:fs/promises'

const RATE = 22050

/** Notes of each tone: frequency in hertz, start and length in seconds. */
const tones = {
  testerconnected: [
    [523, 0, 0.16],
    [784, 0.13, 0.3],
  ],
  testpasstone: [
    [659, 0, 0.14],
    [831, 0.11, 0.14],
    [988, 0.22, 0.4],
  ],
  testfailtone: [
    [330, 0, 0.24],
    [247, 0.24, 0.5],
  ],
  cableconnected: [
    [587, 0, 0.1],
    [880, 0.08, 0.16],
  ],
  cabledisconnected: [
    [880, 0, 0.1],
    [587, 0.08, 0.16],
  ],
}

/** A soft stroke with a little of the octave and the twelfth above it. */
function note(frequency, length, time) {
  if (time < 0 || time > length) return 0
  const envelope = Math.min(1, time / 0.008) * Math.exp((-4 * time) / length) * (1 - time / length)
  const wave = (multiple, share) => share * Math.sin(2 * Math.PI * frequency * multiple * time)
  return envelope * (wave(1, 1) + wave(2, 0.35) + wave(3, 0.12))
}

function wav(notes) {
  const seconds = Math.max(...notes.map(([, start, length]) => start + length))
  const count = Math.ceil(seconds * RATE)
  const file = Buffer.alloc(44 + 2 * count)
  file.write('RIFF', 0)
  file.writeUInt32LE(36 + 2 * count, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(RATE, 24)
  file.writeUInt32LE(2 * RATE, 28)
  file.writeUInt16LE(2, 32)
  file.writeUInt16LE(16, 34)
  file.write('data', 36)
  file.writeUInt32LE(2 * count, 40)
  for (let i = 0; i < count; i++) {
    const level = notes.reduce(
      (sum, [frequency, start, length]) => sum + note(frequency, length, i / RATE - start),
      0,
    )
    file.writeInt16LE(Math.round(Math.max(-1, Math.min(1, 0.6 * level)) * 32767), 44 + 2 * i)
  }
  return file
}

const folder = new URL('../assets/sounds/', import.meta.url)
await mkdir(folder, { recursive: true })
for (const [name, notes] of Object.entries(tones)) {
  await writeFile(new URL(`${name}.wav`, folder), wav(notes))
}
