/** The files of the simulated phone. Downloads and uploads use the real network. */

import type { HttpOptions, HttpResponse } from '@capacitor/core';
import type { FileTransferPlugin } from '@capacitor/file-transfer';
import type { FilesystemPlugin } from '@capacitor/filesystem';
import type { FilePickerPlugin, TransfersPlugin } from '../phone/shell-plugins';
import { ShellError, type Answers, type Emit } from './answers';
import type { Phone } from './phone';

/**
 * Declares only `get`, because `Answers` would otherwise demand an answer for each further method
 * of the plugin.
 */
interface HttpPlugin {
  get(options: HttpOptions): Promise<HttpResponse>;
}

/**
 * All five plugins work on the one `files` map of the phone, keyed by address, so what one stores
 * another can read at once. `folders` holds just the folders made by `mkdir`; others exist through
 * the files below them.
 */
export function createFileAnswers(phone: Phone, emit: Emit) {
  const { files } = phone;
  const folders = new Set<string>();

  const addressOf = ({ path, directory }: { path: string; directory?: string }) =>
    directory ? `/${directory}/${path}` : path.replace(/^file:\/\//, '');
  // Doubles as the check that a file exists. An empty file passes, since its buffer is still an
  // object.
  const readBytes = (address: string) => {
    const bytes = files.get(address);
    if (!bytes) throw new ShellError(`File does not exist: ${address}`, 'OS-PLUG-FILE-0008');
    return bytes;
  };
  // The slash after the address keeps "/CACHE/ab" from counting as content of "/CACHE/a".
  const isFolder = (address: string) =>
    folders.has(address) || [...files.keys()].some((name) => name.startsWith(`${address}/`));

  const filesystem: Answers<
    FilesystemPlugin,
    'readFile' | 'writeFile' | 'appendFile' | 'deleteFile' | 'mkdir' | 'rmdir' | 'getUri' | 'stat'
  > = {
    readFile({ offset = 0, length, encoding, ...file }) {
      const bytes = readBytes(addressOf(file));
      // Offset and length count stored bytes, not characters of the text returned. A range past
      // the end is cut: offset 8 and length 4 of a 10-byte file give 2 bytes.
      const part = bytes.subarray(offset, length === undefined ? undefined : offset + length);
      return { data: part.toString(encoding ? 'utf8' : 'base64') };
    },
    writeFile({ data, encoding, ...file }) {
      files.set(addressOf(file), Buffer.from(String(data), encoding ? 'utf8' : 'base64'));
      return { uri: `file://${addressOf(file)}` };
    },
    appendFile({ data, encoding, ...file }) {
      const added = Buffer.from(String(data), encoding ? 'utf8' : 'base64');
      // Appending needs an existing file; `readBytes` fails without one.
      files.set(addressOf(file), Buffer.concat([readBytes(addressOf(file)), added]));
    },
    deleteFile(file) {
      // Deleting from a map ignores a missing key, so this read is what makes a missing file an
      // error.
      readBytes(addressOf(file));
      files.delete(addressOf(file));
    },
    mkdir(folder) {
      if (isFolder(addressOf(folder))) throw new ShellError('Directory exists', 'OS-PLUG-FILE-0010');
      folders.add(addressOf(folder));
    },
    rmdir(folder) {
      const address = addressOf(folder);
      if (!isFolder(address)) throw new ShellError('Directory does not exist', 'OS-PLUG-FILE-0008');
      // The names are copied into an array first, so deleting does not disturb the loop.
      for (const name of [...folders, ...files.keys()]) {
        if (name !== address && !name.startsWith(`${address}/`)) continue;
        folders.delete(name);
        files.delete(name);
      }
    },
    getUri: (file) => ({ uri: `file://${addressOf(file)}` }),
    stat(file) {
      const address = addressOf(file);
      // An address that is neither counts as a file here, and `readBytes` then fails on the next
      // line.
      const type = isFolder(address) ? 'directory' : 'file';
      const size = type === 'file' ? readBytes(address).length : 0;
      return { name: address.split('/').at(-1) ?? '', type, size, mtime: 0, uri: `file://${address}` };
    },
  };

  const transfer: Answers<FileTransferPlugin, 'uploadFile' | 'downloadFile'> = {
    // Events repeat the address as given, fragment included, because `uploadNativeFile` tells its
    // uploads apart by it. A 5-byte file reports 2 bytes before the request and 5 after it. An
    // error status is returned, not thrown.
    async uploadFile({ url, path, fileKey = 'file', mimeType, headers }) {
      const bytes = readBytes(addressOf({ path }));
      const form = new FormData();
      form.append(fileKey, new Blob([new Uint8Array(bytes)], { type: mimeType }), path.split('/').at(-1));
      const progress = { type: 'upload', url, contentLength: bytes.length, lengthComputable: true };
      await emit('FileTransfer', 'progress', { ...progress, bytes: Math.floor(bytes.length / 2) });
      const response = await fetch(url, { method: 'POST', body: form, headers });
      await emit('FileTransfer', 'progress', { ...progress, bytes: bytes.length });
      return {
        bytesSent: bytes.length,
        responseCode: String(response.status),
        response: await response.text(),
      };
    },
    async downloadFile({ url, path, headers }) {
      const response = await fetch(url, { headers });
      // Unlike an upload, an error status fails here, before anything stored at that path is
      // replaced.
      if (!response.ok) throw new ShellError(`HTTP ${response.status}`, 'OS-PLUG-FLTR-0008');
      files.set(addressOf({ path }), Buffer.from(await response.arrayBuffer()));
      return { path };
    },
  };

  const http: Answers<HttpPlugin> = {
    async get({ url, params = {}, headers }) {
      const response = await fetch(`${url}?${new URLSearchParams(params as Record<string, string>)}`, { headers });
      // A body that is not JSON becomes null, so the caller still gets the status.
      const data: unknown = await response.json().catch(() => null);
      return { status: response.status, data, headers: {}, url: response.url };
    },
  };

  const picker: Answers<FilePickerPlugin> = {
    pick() {
      if (phone.permissions.files === 'denied') throw new ShellError('Denied', 'PERMISSION_DENIED');
      // The message has to contain "cancel", by which the plugin's contract marks a user who backs
      // out.
      if (!phone.filesToPick) throw new ShellError('Picking was cancelled');
      return { files: phone.filesToPick };
    },
  };

  const transfers: Answers<TransfersPlugin> = {
    startUploadService: () => {},
    stopUploadService: () => {},
    // Resolves only when the bytes are stored, so the file can be looked up right after the call.
    async saveToDownloads({ url, name, headers, folder }) {
      const response = await fetch(url, { headers });
      files.set(`/DOWNLOADS/${folder}/${name}`, Buffer.from(await response.arrayBuffer()));
    },
  };

  // The keys are the names under which the plugins are registered.
  return {
    Filesystem: filesystem,
    FileTransfer: transfer,
    CapacitorHttp: http,
    FilePicker: picker,
    Transfers: transfers,
  };
}
