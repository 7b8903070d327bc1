import { useEffect, useState } from 'react';

export interface ChosenPicture {
  file: File;
  /** A temporary address. It works only on this page, until the user chooses another picture. */
  url: string;
}

/** A picture that the user has chosen but not uploaded yet. */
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
