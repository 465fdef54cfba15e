# One compiled copy of the heavy headers that nearly every file reads. A file still includes what it uses.
#
# CMake's own precompiled headers carry the path of the build, and with it no two checkouts share what ccache keeps.
# Here the headers are named on the command line, and the file compiled is one that every machine has at the same
# place and that adds nothing. For the same reason none of our own headers is among them.

set(standard_headers
  algorithm array atomic chrono coroutine cstdint functional map memory mutex optional span string string_view
  unordered_map unordered_set utility variant vector
  fmt/format.h)

set(source /usr/include/stdc-predef.h)
set_source_files_properties(${source} PROPERTIES LANGUAGE CXX)

function(nimbra_precompile name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "HEADERS;LINK")
  add_library(${name} OBJECT EXCLUDE_FROM_ALL ${source})
  target_link_libraries(${name} PRIVATE ${arg_LINK})
  target_compile_options(${name} PRIVATE -xc++-header -fpch-instantiate-templates "SHELL:-Xclang -fno-pch-timestamp")
  foreach(header IN LISTS arg_HEADERS)
    target_compile_options(${name} PRIVATE "SHELL:-include ${header}")
  endforeach()
  # Other objects wait for a custom target, but not for the objects of a library.
  add_custom_target(${name}_ready DEPENDS $<TARGET_OBJECTS:${name}>)
endfunction()

nimbra_precompile(precompiled HEADERS ${standard_headers} LINK fmt::fmt)
nimbra_precompile(precompiled_optimized HEADERS ${standard_headers} LINK fmt::fmt)
target_compile_options(precompiled_optimized PRIVATE $<$<CONFIG:Debug>:-O1> -fno-semantic-interposition)
nimbra_precompile(precompiled_for_tests HEADERS ${standard_headers} gmock/gmock.h LINK fmt::fmt GTest::gmock)

function(nimbra_use_precompiled target name)
  add_dependencies(${target} ${name}_ready)
  target_compile_options(${target} PRIVATE "SHELL:-include-pch $<TARGET_OBJECTS:${name}>")
endfunction()
