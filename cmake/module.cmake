# The module that hosts load: one shared object with both plug-in formats, in a VST 3 bundle.
# Entries that nothing inside calls stand in its own sources: from a static library the linker drops them.
file(GLOB_RECURSE module_sources CONFIGURE_DEPENDS src/host/*.cpp)
if(module_sources)
  # The interface files of VST 3 are compiled as they come, without this project's warnings.
  set(VST3_SDK /usr/share/juce/modules/juce_audio_processors/format_types/VST3_SDK)
  add_library(vst3sdk STATIC
    ${VST3_SDK}/pluginterfaces/base/coreiids.cpp
    ${VST3_SDK}/pluginterfaces/base/funknown.cpp
    ${VST3_SDK}/pluginterfaces/base/ustring.cpp
    ${VST3_SDK}/public.sdk/source/vst/vstinitiids.cpp)
  target_include_directories(vst3sdk SYSTEM PUBLIC ${VST3_SDK})
  target_compile_definitions(vst3sdk PUBLIC RELEASE=1)
  target_compile_options(vst3sdk PRIVATE -w)

  set(bundle_folder "${CMAKE_BINARY_DIR}/Harvonel Brantel.vst3/Contents/x86_64-linux")
  add_library(module MODULE ${module_sources})
  target_compile_options(module PRIVATE ${PROJECT_WARNINGS})
  target_link_libraries(module PRIVATE editor effect vst3sdk)
  set_target_properties(module PROPERTIES
    PREFIX "" OUTPUT_NAME "Harvonel Brantel" LIBRARY_OUTPUT_DIRECTORY "${bundle_folder}"
    LINK_DEPENDS ${CMAKE_SOURCE_DIR}/src/host/exports.map)
  target_link_options(module PRIVATE
    -Wl,--version-script=${CMAKE_SOURCE_DIR}/src/host/exports.map -Wl,--exclude-libs,ALL)
  if(NOT SANITIZE)
    target_link_options(module PRIVATE -Wl,--no-undefined)
  endif()
endif()
