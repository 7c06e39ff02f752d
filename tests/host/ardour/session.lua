-- Makes a session of two seconds: the test tone, and behind it the plug-in with one parameter set.
local folder, format, name, parameter, value = arg[1], arg[2], arg[3], tonumber (arg[4]), tonumber (arg[5])
local kind = format == "vst2" and ARDOUR.PluginType.LXVST or ARDOUR.PluginType.VST3
local session, id = assert (create_session (folder, "s", 48000))
for plugin in ARDOUR.LuaAPI.list_plugins ():iter () do
  if plugin.name == name and plugin.type == kind then id = plugin.unique_id end
end
assert (id, "the plug-in was not found")
local track = session:new_audio_track (2, 2, nil, 1, "t", 0, ARDOUR.TrackMode.Normal, true):front ()
track:add_processor_by_index (ARDOUR.LuaAPI.new_plugin (session, "Test Tone", ARDOUR.PluginType.Lua, ""), 0, nil, true)
local plugin = ARDOUR.LuaAPI.new_plugin (session, id, kind, "")
track:add_processor_by_index (plugin, 1, nil, true)
assert (ARDOUR.LuaAPI.set_processor_param (plugin, parameter, value))
session:locations ():add_range (Temporal.timepos_t (0), Temporal.timepos_t (96000))
sleep (1)
print ("latency", plugin:to_insert ():signal_latency ())
session:save_state ("")
