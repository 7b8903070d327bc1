import { CHAT_WEB_BASE, MAP_GEOCODER_ORIGIN } from '../config';
import { asRecord, recordsOf } from '../core/text/values';
import { nativeHttpGet } from '../platform/phone/transfer';
import { type AddressDetails, parseAddressMetadata } from './address-details';

const TIME_LIMIT_MS = 10_000;

/**
 * The address nearest to a point. This request does not use the map's script, because the script does not accept pages
 * of the phone shell.
 */
export async function nativeYandexAddress([lat, lng]: readonly [number, number], key: string): Promise<AddressDetails> {
  const { status, data } = await nativeHttpGet({
    url: `${MAP_GEOCODER_ORIGIN}/1.x/`,
    params: { apikey: key, geocode: `${lng},${lat}`, format: 'json', results: '1', lang: 'ru_RU' },
    headers: { Referer: `${CHAT_WEB_BASE}/` },
    timeoutMs: TIME_LIMIT_MS,
  });
  if (status !== 200) throw new Error('geocode_unavailable');
  const { GeoObjectCollection } = asRecord(asRecord(data).response);
  const [found] = recordsOf(asRecord(GeoObjectCollection).featureMember);
  const { metaDataProperty } = asRecord(found?.GeoObject);
  return parseAddressMetadata(asRecord(metaDataProperty).GeocoderMetaData);
}
