-- Bounces two seconds of the test tone through a track of so many channels with the plug-in as it is new.
local folder, format, name, channels = arg[1], arg[2], arg[3], tonumber (arg[4])
local kind = format == "vst2" and ARDOUR.PluginType.LXVST or ARDOUR.PluginType.VST3
local session, id = assert (create_session (folder, "s", 48000))
for plugin in ARDOUR.LuaAPI.list_plugins ():iter () do
  if plugin.name == name and plugin.type == kind then id = plugin.unique_id end
end
assert (id, "the plug-in was not found")
local track = session:new_audio_track (channels, channels, nil, 1, "t", 0, ARDOUR.TrackMode.Normal, true):front ()
track:set_strict_io (true) -- as tracks are in Ardour's own window; others get an output for each of the plug-in's
track:add_processor_by_index (ARDOUR.LuaAPI.new_plugin (session, "Test Tone", ARDOUR.PluginType.Lua, ""), 0, nil, true)
local plugin = ARDOUR.LuaAPI.new_plugin (session, id, kind, "")
track:add_processor_by_index (plugin, 1, nil, true)
sleep (1)
local insert = plugin:to_insert ()
print ("found", insert:get_count () .. " of " .. insert:input_streams ():n_audio () .. " and " .. insert:output_streams ():n_audio ())
track:to_track ():bounce_range (0, 96000, ARDOUR.InterThreadInfo (), plugin, true, "b")
