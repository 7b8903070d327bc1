/*
 * Gives the pictures one address in both modes: the development server streams them from the
 * package, and a build copies the whole folder into its output.
 */
import { cpSync, createReadStream } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import type { Plugin } from 'vite';

const ADDRESS = '/assets/images/emoji';
const PICTURES = join(
  dirname(createRequire(import.meta.url).resolve('emoji-datasource-google/package.json')),
  'img/google/64',
);

/** Serves one picture per emoji from the package that contains them. The file names are the code points. */
export function emojiPictures(): Plugin {
  return {
    name: 'emoji-pictures',
    configureServer(server) {
      server.middlewares.use(ADDRESS, (request, response, next) => {
        // The server has already cut `ADDRESS` off, so `/1f600.png` arrives here. Names with a
        // slash or a query do not match and go on to the next handler.
        const [name] = /^[\da-f-]+\.png$/.exec(request.url?.slice(1) ?? '') ?? [];
        if (!name) return next();
        const picture = createReadStream(join(PICTURES, name));
        // A missing file fails before anything is sent, so the status can still be set.
        picture.once('error', () => response.writeHead(404).end());
        picture.once('open', () => response.setHeader('Content-Type', 'image/png'));
        picture.pipe(response);
      });
    },
    generateBundle({ dir = 'dist' }) {
      cpSync(PICTURES, join(dir, ADDRESS), { recursive: true });
    },
  };
}
