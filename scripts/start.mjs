/*
 * Starts the Vite development server, then prints its local address together with the sandbox's
 * sign-in details from a JSON file.
 */
import { readFile } from 'node:fs/promises'
import { createServer } from 'vite'

const server = await createServer()
await server.listen()

const address = server.resolvedUrls?.local[0] ?? ''
const { phone, password, codes } = JSON.parse(await readFile('sandbox/welcome.json', 'utf8'))

console.log(`
Dovrin is open at ${address}

  phone      ${phone}
  password   ${password}
  one-time codes appear at ${new URL(codes, address).href}
`)
