export default function App() {
  return <h1 data-testid="app">Marvex</h1>
}
