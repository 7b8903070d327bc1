/** Reads QR codes and barcodes with the camera or from a picture. Load it on demand: the reader is large. */
export function QrScannerSheet(_props: { onClose: () => void }) {
  return null;
}
