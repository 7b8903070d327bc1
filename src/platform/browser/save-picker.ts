interface SavePicker {
  showSaveFilePicker?: (options: { suggestedName: string }) => Promise<FileSystemFileHandle>;
}

/**
 * The file that the user has chosen for saving. Null if the user cannot choose one, because the browser has no such
 * dialog, or a setting or the user's office forbids it. Files can then be saved among the downloads.
 */
export async function pickSaveFile(suggestedName: string): Promise<FileSystemFileHandle | 'cancelled' | null> {
  try {
    return (await (globalThis as SavePicker).showSaveFilePicker?.({ suggestedName })) ?? null;
  } catch (error) {
    return error instanceof DOMException && error.name === 'AbortError' ? 'cancelled' : null;
  }
}

/** Lets the browser save an address among its downloads. */
export function clickDownloadLink(href: string, name: string): void {
  const link = document.createElement('a');
  link.href = href;
  link.download = name;
  // Outside the page, so that this does not count as a press by the user.
  link.click();
}
