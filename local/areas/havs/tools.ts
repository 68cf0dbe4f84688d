import type { ToolProfile } from '../../../src/havs/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, type Demo, forUsers, found, refuse } from '../../area.ts';
import { toTheSecond } from '../../days.ts';
import type { Saved } from '../../store.ts';
import { sitesOf } from '../sites/records.ts';
import { workplacesOf } from '../sites/responsible.ts';
import { type AskedByWearer, forSupervisors, forWearers } from './callers.ts';
import { addCommonTools, type Tool, toolsOf, wearableMappings } from './records.ts';

/** The company's vibrating tools, the sites that allow them and the sensors mounted on them. */

const profilesOn =
  (sitePk: number) =>
  (tool: Saved<Tool>): ToolProfile => ({
    id: tool.id,
    name: tool.name,
    // The record sheet needs the narrower word, which the watch does not know for a drill.
    category: tool.category === 'sds' ? 'drill' : tool.category,
    default_vibration_ms2: tool.vibration_ms2 ?? undefined,
    assigned: tool.site_pks?.includes(sitePk) ?? Boolean(sitePk),
  });

/** A site may be named by its key, its job code or its name. */
function allowedTools(asked: AskedByWearer) {
  const reference = asked.params.id!.toLowerCase();
  const named = sitesOf(asked).first(({ id, site_id, site_name }) =>
    [id, site_id, site_name].some((name) => String(name).toLowerCase() === reference),
  );
  const site_pk = found(named, 'Site').id;
  const profiles = toolsOf(asked).all().map(profilesOn(site_pk));
  return { success: true, site_pk, tools: profiles.filter(({ assigned }) => assigned) };
}

/** Of the live sites that the user belongs to, the one joined last. */
function activeSite(asked: AskedByWearer) {
  return { success: true, site_pk: asked.user ? (workplacesOf(asked, asked.user).at(-1)?.id ?? null) : null };
}

/** A sensor is on one tool at a time. */
function setMapping(asked: AskedByUser) {
  const device_identifier = asText(asked.body.device_identifier).toUpperCase();
  if (!device_identifier) throw refuse(400, 'Name the device');
  const tool = found(toolsOf(asked).get(asked.body.tool_id), 'Tool');
  const mappings = wearableMappings(asked);
  for (const { id } of mappings.all({ device_identifier })) mappings.remove(id);
  const created_at = toTheSecond(new Date().toISOString());
  mappings.add({ device_identifier, tool_id: tool.id, active: asked.body.active !== false, created_at });
  return { success: true };
}

function seed(demo: Demo) {
  addCommonTools(demo);
  const hired = { name: 'Angle grinder (hired)', category: 'grinder', vibration_ms2: null };
  toolsOf(demo).add({ ...hired, is_key_tool: false, site_pks: [] });
  const breaker = toolsOf(demo).first({ category: 'breaker' })!;
  const created_at = toTheSecond(demo.inDays(-12));
  wearableMappings(demo).add({ device_identifier: 'C4:7C:8D:6A:21:0F', tool_id: breaker.id, active: true, created_at });
}

export default area({
  after: ['sites/sites'],
  routes: {
    // The record sheet reads `tools`, the dashboard `items`.
    'GET /api/tools': forUsers((asked) => {
      const tools = toolsOf(asked).all();
      return { success: true, tools, items: tools };
    }),
    'GET /api/havs/tools': forWearers((asked) => ({
      success: true,
      tools: toolsOf(asked)
        .all()
        .map(profilesOn(Number(asked.query.get('site_pk')))),
    })),
    'GET /api/sites/:id/allowed-tools': forWearers(allowedTools),
    'GET /api/sites/active': forWearers(activeSite),

    'GET /api/wearables/mappings/list': forSupervisors((asked) => ({
      success: true,
      items: wearableMappings(asked)
        .all()
        .map((mapping) => ({ ...mapping, tool_name: toolsOf(asked).get(mapping.tool_id)?.name }))
        .reverse(),
    })),
    'POST /api/wearables/mapping/set': forSupervisors(setMapping),
  },
  seed,
});
