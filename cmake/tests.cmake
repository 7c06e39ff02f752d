# One test program a room. ctest knows each test as "room.Suite.Test" and runs it in a process of its own.
enable_testing()
find_package(GTest REQUIRED)
include(GoogleTest)

file(GLOB support_sources CONFIGURE_DEPENDS tests/support/*.cpp)
add_library(support STATIC ${support_sources})
target_compile_options(support PRIVATE ${PROJECT_WARNINGS})
target_include_directories(support PUBLIC tests)
pkg_check_modules(xcb REQUIRED IMPORTED_TARGET xcb xcb-xfixes)
target_link_libraries(support PUBLIC GTest::gtest foundation z PRIVATE PkgConfig::xcb)

function(room_tests room)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS tests/${room}/*.cpp)
  if(NOT sources)
    return()
  endif()
  add_executable(${room}_tests ${sources})
  target_compile_options(${room}_tests PRIVATE ${PROJECT_WARNINGS})
  target_compile_definitions(${room}_tests PRIVATE PROJECT_FOLDER="${CMAKE_SOURCE_DIR}" BUILD_FOLDER="${CMAKE_BINARY_DIR}")
  target_link_libraries(${room}_tests PRIVATE support ${ARGN})
  target_precompile_headers(${room}_tests PRIVATE <gtest/gtest.h> <functional> <memory>)
  # Precompiled texts that are joined make g++ 12 see what isn't there.
  target_compile_options(${room}_tests PRIVATE -Wno-array-bounds -Wno-stringop-overflow -Wno-restrict)
  gtest_discover_tests(${room}_tests TEST_PREFIX ${room}. DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 300
    PROPERTIES TIMEOUT 1200)
endfunction()

room_tests(house)
get_property(rooms GLOBAL PROPERTY ROOMS)
list(REMOVE_ITEM rooms editor host) # these load built modules, see below
foreach(room ${rooms})
  room_tests(${room} ${room})
endforeach()
add_dependencies(styles_tests bundle)
# Most of these load the built module as a host does. The others put a small plug-in of their own behind an
# adapter.
room_tests(host host hosting)
add_dependencies(host_tests module write_bundle)
# Modules that hosts load, with parts of the tests in place of the product's: one with a small editor, and one
# with other sound, for the editors that the product shows nowhere.
foreach(name smalleditor tryout)
  file(GLOB sources CONFIGURE_DEPENDS tests/${name}/*.cpp)
  add_library(${name} MODULE src/host/Exports.cpp ${sources})
  target_compile_options(${name} PRIVATE ${PROJECT_WARNINGS})
  target_include_directories(${name} PRIVATE tests)
  target_link_libraries(${name} PRIVATE host)
  set_target_properties(${name} PROPERTIES PREFIX ""
    LINK_DEPENDS ${CMAKE_SOURCE_DIR}/tests/smalleditor/exports.map)
  target_link_options(${name} PRIVATE
    -Wl,--version-script=${CMAKE_SOURCE_DIR}/tests/smalleditor/exports.map)
endforeach()
room_tests(editor host hosting)
add_dependencies(editor_tests smalleditor tryout player)
file(GLOB tryout_sources CONFIGURE_DEPENDS tests/tryout/*.cpp)
target_sources(editor_tests PRIVATE ${tryout_sources})
# Shows every kind of control, or writes pictures of them.
file(GLOB gallery_sources CONFIGURE_DEPENDS tests/gallery/*.cpp)
add_executable(gallery ${gallery_sources})
target_compile_options(gallery PRIVATE ${PROJECT_WARNINGS})
target_link_libraries(gallery PRIVATE support host)
target_precompile_headers(gallery PRIVATE <gui/EkWindow.h> <gui/EkWindows.h>)
# What the audio thread does while the module plays.
room_tests(steadiness host hosting)
add_library(careless MODULE tests/careless/Careless.cpp)
set_target_properties(careless PROPERTIES PREFIX "")
add_dependencies(steadiness_tests module careless)

file(GLOB_RECURSE benchmark_sources CONFIGURE_DEPENDS benchmarks/*.cpp)
if(benchmark_sources AND NOT SANITIZE)
  add_executable(bench ${benchmark_sources})
  target_compile_options(bench PRIVATE ${PROJECT_WARNINGS})
  target_compile_definitions(bench PRIVATE BUILT_MODULE="$<TARGET_FILE:module>")
  # What drawing is compared with.
  pkg_check_modules(cairo REQUIRED IMPORTED_TARGET cairo pixman-1)
  target_link_libraries(bench PRIVATE host hosting support PkgConfig::cairo)
  add_dependencies(bench module)
endif()
