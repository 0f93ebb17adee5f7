// @ts-check
// What the steps that every request runs through cost, apart from the questions to the database about who asks.
import { once } from "node:events";
import { createServer } from "node:http";
import { requestsPerSecond } from "../load.mjs";

/** @param {import("../bench.mjs").BenchedProgram} program @param {import("../bench.mjs").Row} row */
export async function measure({ address }, row) {
  const bare = createServer((_request, response) => response.end("API Running")).listen(0, "127.0.0.1");
  await once(bare, "listening");
  const bareAddress = bare.address();
  const port = typeof bareAddress === "object" && bareAddress?.port;
  const milliseconds = async (/** @type {string} */ server) =>
    1000 / (await requestsPerSecond(server, "/", { connections: 1, seconds: 3 }));
  // This answer stands behind the whole route table.
  const chain = await milliseconds(address);
  row("Added to a request by the chain and all routes", chain - (await milliseconds(`http://127.0.0.1:${port}`)), "ms");
  bare.close();
}
