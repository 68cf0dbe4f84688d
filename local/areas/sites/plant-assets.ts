import { area, type AskedByUser, forStaff, forUsers, found } from '../../area.ts';
import type { SavedSite } from './sites.ts';

/** The company's own plant, and the site that each piece stands on. */
interface PlantAsset {
  description?: string;
  asset_tag?: string;
  qr_code?: string;
  site_pk?: number;
}

const assetsOf = ({ records }: Pick<AskedByUser, 'records'>) => records<PlantAsset>('plant_assets');

export default area({
  after: ['sites'],
  routes: {
    'GET /api/plant/assets': forUsers((asked) => ({ ok: true, assets: assetsOf(asked).all() })),
    'POST /api/plant/assign': forStaff((asked) => {
      const site = found(asked.records<SavedSite>('sites').get(asked.body.site_pk), 'Site');
      found(assetsOf(asked).change(asked.body.plant_asset_id, { site_pk: site.id }), 'Plant asset');
    }),
    'GET /api/sites/:id{[0-9]+}/autofill': forUsers((asked) => ({
      ok: true,
      plant: assetsOf(asked).all({ site_pk: Number(asked.params.id) }),
    })),
  },
  seed({ records }) {
    const assets = records<PlantAsset>('plant_assets');
    const site = records<SavedSite>('sites').all()[0]!;
    assets.add({ description: '13 t excavator', asset_tag: 'EX-14', qr_code: 'NG-EX-14', site_pk: site.id });
    assets.add({ description: '3 t dumper', asset_tag: 'DU-07', qr_code: 'NG-DU-07' });
    assets.add({ asset_tag: 'WP-22', qr_code: 'NG-WP-22' });
    assets.add({ qr_code: 'NG-CP-03' });
  },
});
