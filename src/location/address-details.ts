import { asRecord } from '../core/text/values';

/** The address of a point, as the map service knows it. */
export interface AddressDetails {
  address: string | null;
  postalCode: string | null;
  /** "exact" when the point is exactly at this address. */
  precision: string | null;
}

/** Reads the geocoder's answer. Its one-line address is preferred if there is one. */
export function parseAddressMetadata(value: unknown, line?: unknown): AddressDetails {
  const metadata = asRecord(value);
  const address = asRecord(metadata.Address);
  return {
    address: filled(line) ?? filled(address.formatted) ?? filled(metadata.text),
    postalCode: filled(address.postal_code),
    precision: filled(metadata.precision),
  };
}

/** The places that the map's own script has found. */
export interface FoundPlaces {
  geoObjects: { get: (index: number) => FoundPlace | undefined };
}

interface FoundPlace {
  properties: { get: (name: string) => unknown };
  getAddressLine?: () => string;
}

export function parseAddressDetails({ geoObjects }: FoundPlaces): AddressDetails {
  const place = geoObjects.get(0);
  return parseAddressMetadata(place?.properties.get('metaDataProperty.GeocoderMetaData'), place?.getAddressLine?.());
}

const filled = (value: unknown): string | null => (typeof value === 'string' && value.trim()) || null;
