# The module that hosts load: one shared object with both plug-in formats, in a VST 3 bundle.

# The interface files of VST 3 are compiled as they come, without this project's warnings.
set(VST3_SDK /usr/share/juce/modules/juce_audio_processors/format_types/VST3_SDK)
file(CONFIGURE OUTPUT view_identifiers.cpp CONTENT [=[
#include <pluginterfaces/gui/iplugview.h>
namespace Steinberg {
DEF_CLASS_IID(IPlugView)
DEF_CLASS_IID(IPlugFrame)
DEF_CLASS_IID(Linux::IEventHandler)
DEF_CLASS_IID(Linux::ITimerHandler)
DEF_CLASS_IID(Linux::IRunLoop)
}
]=] @ONLY)
add_library(vst3sdk STATIC
  ${CMAKE_BINARY_DIR}/view_identifiers.cpp # those that the package lacks
  ${VST3_SDK}/pluginterfaces/base/coreiids.cpp
  ${VST3_SDK}/pluginterfaces/base/funknown.cpp
  ${VST3_SDK}/pluginterfaces/base/ustring.cpp
  ${VST3_SDK}/public.sdk/source/vst/vstinitiids.cpp)
target_include_directories(vst3sdk SYSTEM PUBLIC ${VST3_SDK})
target_compile_definitions(vst3sdk PUBLIC RELEASE=1)
target_compile_options(vst3sdk PRIVATE -w)

# What the module carries inside itself.
add_executable(write_bundle resources/WriteBundle.cpp resources/PathPicture.cpp)
target_compile_options(write_bundle PRIVATE ${PROJECT_WARNINGS})
target_link_libraries(write_bundle PRIVATE graphics)
uses(write_bundle freetype2)
file(GLOB_RECURSE resources CONFIGURE_DEPENDS resources/*.xml resources/*.txt)
set(EMBEDDED_RESOURCES ${CMAKE_BINARY_DIR}/resources.ekrf)
add_custom_command(OUTPUT ${EMBEDDED_RESOURCES}
  COMMAND write_bundle ${CMAKE_SOURCE_DIR}/resources/bundle.xml ${EMBEDDED_RESOURCES}
  DEPENDS write_bundle ${resources})
add_custom_target(bundle DEPENDS ${EMBEDDED_RESOURCES})
set_source_files_properties(src/host/EkModule.cpp PROPERTIES
  COMPILE_DEFINITIONS EMBEDDED_RESOURCES="${EMBEDDED_RESOURCES}" OBJECT_DEPENDS ${EMBEDDED_RESOURCES})

# Marks that are drawn in the colours of the style.
add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/build_values/MarkMasks.h
  COMMAND write_bundle --masks ${CMAKE_SOURCE_DIR}/resources/marks.txt ${CMAKE_BINARY_DIR}/build_values/MarkMasks.h
  DEPENDS write_bundle resources/marks.txt)
set_source_files_properties(src/gui/ControlMarks.cpp PROPERTIES
  INCLUDE_DIRECTORIES ${CMAKE_BINARY_DIR}/build_values OBJECT_DEPENDS ${CMAKE_BINARY_DIR}/build_values/MarkMasks.h)

# The header of VST 2.4 warns of what it does not know.
target_compile_options(host PUBLIC -Wno-cpp)
target_link_libraries(host PUBLIC vst3sdk ${CMAKE_DL_LIBS})

add_library(module MODULE src/host/Exports.cpp)
target_compile_options(module PRIVATE ${PROJECT_WARNINGS})
target_link_libraries(module PRIVATE host)
set_target_properties(module PROPERTIES
  PREFIX "" OUTPUT_NAME "Harvonel Brantel"
  LIBRARY_OUTPUT_DIRECTORY "${CMAKE_BINARY_DIR}/Harvonel Brantel.vst3/Contents/x86_64-linux"
  LINK_DEPENDS ${CMAKE_SOURCE_DIR}/src/host/exports.map)
target_link_options(module PRIVATE -Wl,--version-script=${CMAKE_SOURCE_DIR}/src/host/exports.map)
if(NOT SANITIZE)
  target_link_options(module PRIVATE -Wl,--no-undefined)
endif()
