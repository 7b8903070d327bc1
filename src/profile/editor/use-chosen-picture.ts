import { useEffect, useState } from 'react';

export interface ChosenPicture {
  file: File;
  /** For this page only, and only until another one is chosen. */
  url: string;
}

/** A picture that the user has chosen and not sent yet. */
export function useChosenPicture() {
  const [picture, setPicture] = useState<ChosenPicture | null>(null);
  useEffect(() => {
    if (!picture) return undefined;
    return () => URL.revokeObjectURL(picture.url);
  }, [picture]);
  return {
    picture,
    choose: (file: File) => setPicture({ file, url: URL.createObjectURL(file) }),
    forget: () => setPicture(null),
  };
}
