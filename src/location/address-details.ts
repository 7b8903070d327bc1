import { asRecord } from '../core/text/values';

/** What the map service knows of the address of a point. */
export interface AddressDetails {
  address: string | null;
  postalCode: string | null;
  /** "exact" when the point lies on that very address. */
  precision: string | null;
}

/** Reads the geocoder's description of a place; its line, where it gives one, says it best. */
export function parseAddressMetadata(value: unknown, line?: unknown): AddressDetails {
  const metadata = asRecord(value);
  const address = asRecord(metadata.Address);
  return {
    address: filled(line) ?? filled(address.formatted) ?? filled(metadata.text),
    postalCode: filled(address.postal_code),
    precision: filled(metadata.precision),
  };
}

/** The places that the map's own script finds. */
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
