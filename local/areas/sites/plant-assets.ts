import { area, forStaff, forUsers, found } from '../../area.ts';
import { kind } from '../../store.ts';
import { sitesOf } from './records.ts';

/** The company's own plant, and the site that each piece stands on. */
interface PlantAsset {
  description?: string;
  asset_tag?: string;
  qr_code?: string;
  site_pk?: number;
}

const assetsOf = kind<PlantAsset>('plant_assets');

export default area({
  after: ['sites/sites'],
  routes: {
    'GET /api/plant/assets': forUsers((asked) => ({ ok: true, assets: assetsOf(asked).all() })),
    'POST /api/plant/assign': forStaff((asked) => {
      const site = found(sitesOf(asked).get(asked.body.site_pk), 'Site');
      found(assetsOf(asked).change(asked.body.plant_asset_id, { site_pk: site.id }), 'Plant asset');
    }),
    'GET /api/sites/:id{[0-9]+}/autofill': forUsers((asked) => ({
      ok: true,
      plant: assetsOf(asked).all({ site_pk: Number(asked.params.id) }),
    })),
  },
  seed(demo) {
    const assets = assetsOf(demo);
    const site = sitesOf(demo).all()[0]!;
    assets.add({ description: '13 t excavator', asset_tag: 'EX-14', qr_code: 'NG-EX-14', site_pk: site.id });
    assets.add({ description: '3 t dumper', asset_tag: 'DU-07', qr_code: 'NG-DU-07' });
    assets.add({ asset_tag: 'WP-22', qr_code: 'NG-WP-22' });
    assets.add({ qr_code: 'NG-CP-03' });
  },
});
