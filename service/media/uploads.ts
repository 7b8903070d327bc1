/*
 * Registers the multipart parser first, then chunked uploads, form uploads and the media routes,
 * which share one Processing object.
 */
import multipart from '@fastify/multipart';
import { Processing } from './processing.ts';
import type { Service } from '../service.ts';
import { registerChunkedUploads } from './chunked-uploads.ts';
import { registerFormUploads } from './form-uploads.ts';
import { registerMedia } from './media.ts';

const MAX_FILES = 200;
/**
 * 15 GiB in bytes, 15 * 1024 ** 3. It applies to each file and not to the whole request.
 */
const MAX_SIZE = 16_106_127_360;

/** All uploads, and the stored files. */
export async function registerUploads(service: Service): Promise<void> {
  await service.app.register(multipart, { limits: { files: MAX_FILES, fileSize: MAX_SIZE, fieldSize: 1024 * 1024 } });
  const processing = new Processing();
  await registerChunkedUploads(service, processing);
  registerFormUploads(service, processing);
  registerMedia(service, processing);
}
