ardour { ["type"] = "dsp", name = "Test Tone", category = "Test", license = "GPL", author = "Harvonel", description = "750 Hz at -6 dBFS" }

function dsp_ioconfig () return { { audio_in = -1, audio_out = -1 } } end

local position, rate = 0, 48000
function dsp_init (r) rate = r end

function dsp_run (inputs, outputs, count)
  local first = outputs[1]:array ()
  for i = 1, count do first[i] = 0.5 * math.sin (2 * math.pi * 750 * (position + i - 1) / rate) end
  for channel = 2, #outputs do ARDOUR.DSP.copy_vector (outputs[channel], outputs[1], count) end
  position = position + count
end
