// A mail server of the tests' own: it takes letters over a socket as any other does, and keeps them to be read.
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { createServer, type Socket } from "node:net";
import { createInterface } from "node:readline";
import { createSecureContext, TLSSocket } from "node:tls";
import { loopbackAddresses, trustedTestCertificate } from "./tlsCertificate.js";

export type ReceivedMail = {
  /** The account that signed in to send it. */
  account: string;
  /**
   * Sender and recipient come from the MAIL and RCPT commands, not from the headers. If several
   * recipients are announced for one letter, the last one stands here.
   */
  from: string;
  to: string;
  /**
   * Names are in lower case and values decoded. Of a header that comes twice, the last is kept.
   */
  headers: Record<string, string>;
  text: string;
  html: string;
};

export type MailServer = {
  /**
   * The same array for as long as the server runs: letters are appended as they arrive.
   */
  received: ReceivedMail[];
  /** What the server answers when a letter for this address is announced; by default it takes it. */
  refusals: Map<string, string>;
  /** The settings with which our own server sends through this one. */
  settings: Record<string, string>;
  stop: () => Promise<void>;
};

const account = { user: "books@mail.example", password: "only-for-tests" };
/** One of the three on which mail programs speak to servers. */
const port = 2525;

export async function startMailServer(): Promise<MailServer> {
  const { certificatePath, keyPath } = trustedTestCertificate();
  const secureContext = createSecureContext({ cert: readFileSync(certificatePath), key: readFileSync(keyPath) });
  const received: ReceivedMail[] = [];
  const refusals = new Map<string, string>();
  // Kept for stop, which has to end connections that clients leave open.
  const sockets = new Set<Socket>();
  const server = createServer((socket) => {
    sockets.add(socket);
    // An "error" event without a listener would end the test process, and a client that breaks off
    // can cause one.
    socket.on("error", () => undefined);
    socket.write("220 mail.example ready\r\n");
    // Each connection is talked to twice: first in the open, where the callback wraps the socket
    // in TLS, then anew over the secured socket without a callback.
    converse(socket, (plain) => {
      const secured = new TLSSocket(plain, { isServer: true, secureContext });
      secured.on("error", () => undefined);
      converse(secured);
    });
  });

  // Having secure means that the connection is still in the open. The letter and the reading state
  // belong to one conversation, so nothing said before encryption carries over.
  const converse = (socket: Socket, secure?: (socket: Socket) => void) => {
    const letter = { account: "", from: "", to: "" };
    // Null while commands are read, an array while the lines of a letter are.
    let content: string[] | null = null;
    const lines = createInterface({ input: socket, crlfDelay: Number.POSITIVE_INFINITY });
    const answer = (text: string) => socket.write(`${text}\r\n`);
    lines.on("line", (line) => {
      if (content) {
        // A lone dot ends the letter. Senders double a dot at the start of a line, so "..net" is
        // stored as ".net".
        if (line !== ".") return void content.push(line.replace(/^\.\./, "."));
        // The letter is copied, because the next one on this connection overwrites its fields.
        received.push({ ...letter, ...readMessage(content.join("\n")) });
        content = null;
        return answer("250 taken");
      }
      const [command = ""] = line.toUpperCase().split(" ");
      const address = /<(.*?)>/.exec(line)?.[1] ?? "";
      if (command === "EHLO")
        return answer(
          secure ? "250-mail.example\r\n250 STARTTLS" : "250-mail.example\r\n250-SMTPUTF8\r\n250 AUTH PLAIN",
        );
      if (command === "STARTTLS" && secure) {
        // The line reader has to let go of the socket before the client hears the answer: what
        // comes next is the TLS handshake, which it would swallow as text.
        lines.close();
        socket.removeAllListeners("data");
        answer("220 go on");
        return secure(socket);
      }
      // Nothing but the wish for encryption is heard in the open.
      if (secure) return answer("530 STARTTLS first");
      if (command === "AUTH") {
        // The decoded word is an identity, the user and the password with zero characters between
        // them; the first is skipped.
        const [, user = "", password] = Buffer.from(line.split(" ")[2] ?? "", "base64")
          .toString()
          .split("\0");
        letter.account = user;
        return answer(user === account.user && password === account.password ? "235 welcome" : "535 wrong password");
      }
      if (command === "MAIL") letter.from = address;
      if (command === "RCPT") {
        letter.to = address;
        // "hang up" cuts the connection without an answer. Any other refusal is sent as it stands,
        // so it needs its status code, as in "550 unknown".
        const refusal = refusals.get(address);
        if (refusal === "hang up") return socket.destroy();
        if (refusal) return answer(refusal);
      }
      if (command === "DATA") {
        // Even an empty array is truthy, so the very next line already belongs to the letter.
        content = [];
        return answer("354 speak");
      }
      answer(command === "QUIT" ? "221 bye" : "250 fine");
    });
  };

  const host = await listenAtFreeAddress(server);
  const settings = {
    EMAIL_PROVIDER: "smtp",
    EMAIL_SMTP_HOST: host,
    EMAIL_SMTP_PORT: String(port),
    EMAIL_SMTP_USER: account.user,
    EMAIL_SMTP_PASSWORD: account.password,
    EMAIL_CONTENT_ENCRYPTION_KEY: "5b".repeat(32),
  };
  const stop = async () => {
    // The server's "close" event waits for every connection to end, so they are destroyed first.
    for (const socket of sockets) socket.destroy();
    server.close();
    await once(server, "close");
  };
  return { received, refusals, settings, stop };
}

/** Every test run on this machine wants the same port, and has its own address for it where the system gives several. */
async function listenAtFreeAddress(server: ReturnType<typeof createServer>): Promise<string> {
  const addresses = process.platform === "linux" ? loopbackAddresses.slice(1) : loopbackAddresses.slice(0, 1);
  const start = process.pid % addresses.length;
  for (const host of [...addresses.slice(start), ...addresses.slice(0, start)]) {
    server.listen(port, host);
    // A port in use raises "error", which makes once reject; that becomes false and the next
    // address is tried.
    const isListening = await once(server, "listening").then(
      () => true,
      () => false,
    );
    if (isListening) return host;
  }
  throw new Error(`No loopback address has port ${port} free.`);
}

function readMessage(message: string) {
  const { headers, body } = splitHeaders(message);
  const boundary = /boundary="?([^";]+)/.exec(headers["content-type"] ?? "")?.[1];
  // Parts are looked for one level deep. What lies before the first boundary and after the last
  // has no content type and is never chosen.
  const parts = body.split(`--${boundary}`).map(splitHeaders);
  const partOf = (type: string) => {
    const part = parts.find((candidate) => candidate.headers["content-type"]?.startsWith(type));
    return part ? decodePart(part) : "";
  };
  return { headers, text: partOf("text/plain"), html: partOf("text/html") };
}

function splitHeaders(message: string) {
  // The first blank line ends the headers; later ones belong to the body and are put back.
  // Trimming removes the line break that follows a boundary.
  const [head = "", ...rest] = message.trimStart().split("\n\n");
  // A long header goes on in lines that begin with a blank; they are joined before the split.
  const lines = head.replace(/\n[ \t]+/g, " ").split("\n");
  const headers = lines.map((line) => [line.split(":")[0]?.toLowerCase(), decodeWords(line.replace(/^[^:]*: ?/, ""))]);
  return { headers: Object.fromEntries(headers) as Record<string, string>, body: rest.join("\n\n") };
}

function decodePart({ headers, body }: ReturnType<typeof splitHeaders>): string {
  const encoding = headers["content-transfer-encoding"];
  if (encoding === "base64") return Buffer.from(body, "base64").toString();
  // A "=" at the end of a line only wraps it, so it goes before the codes are decoded.
  return encoding === "quoted-printable" ? decodeQuotedPrintable(body.replace(/=\n/g, "")) : body;
}

/** Subjects and names outside of ASCII. */
function decodeWords(text: string): string {
  // The blank between two encoded words is no part of the text and has to go while both can still
  // be recognised.
  return text
    .replace(/\?= =\?/g, "?==?")
    .replace(/=\?utf-8\?(.)\?(.*?)\?=/gi, (_word, encoding: string, word: string) =>
      encoding.toUpperCase() === "B"
        ? Buffer.from(word, "base64").toString()
        : decodeQuotedPrintable(word.replaceAll("_", " ")),
    );
}

function decodeQuotedPrintable(text: string): string {
  // Each code is one byte, and a letter may need several: "=C3=A9" becomes two characters, then
  // the bytes C3 A9, read together as "é".
  return Buffer.from(
    text.replace(/=([0-9A-F]{2})/g, (_code, hex: string) => String.fromCharCode(Number.parseInt(hex, 16))),
    "latin1",
  ).toString();
}
