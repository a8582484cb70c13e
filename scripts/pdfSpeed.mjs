// Compares the PDF engine of the reports with the browser's own print: node scripts/pdfSpeed.mjs
process.env.NODE_ENV = 'production'
const { runnerImport } = await import('vite')
const { module } = await runnerImport('./scripts/comparePdf.ts')
process.exitCode = (await module.comparePdf()) ? 0 : 1
