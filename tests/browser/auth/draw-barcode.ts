/*
 * Draws barcodes as PNG pictures with the ZXing writer, a WebAssembly module that is read from
 * disk.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { prepareZXingModule, type WriterOptions, writeBarcode } from 'zxing-wasm/writer';

const wasmBinary = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm'));

/** A PNG picture of a barcode. */
export async function drawBarcode(text: string, format: WriterOptions['format']): Promise<Buffer> {
  await prepareZXingModule({ overrides: { wasmBinary: wasmBinary.buffer }, fireImmediately: true });
  const { image, error } = await writeBarcode(text, { format, scale: 6 });
  // A text that cannot be drawn gives no image, only a message in `error`.
  if (!image) throw new Error(error);
  return Buffer.from(await image.arrayBuffer());
}
