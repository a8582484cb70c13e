// Loaded before the other scripts, which an old Node cannot even read: plain syntax only.
const needed = [20, 19]
const [major, minor] = process.versions.node.split('.').map(Number)
if (major < needed[0] || (major === needed[0] && minor < needed[1])) {
  console.error(`\nMarvex needs Node ${needed.join('.')} or later; this is ${process.version}.`)
  process.exit(1)
}
