# One compiled copy of the headers that nearly every file reads. A file still includes what it uses.
#
# CMake's own precompiled headers carry the path of the build, and with it no two checkouts share what ccache keeps.
# Here the headers are named on the command line, the file compiled is one that every machine has at the same place and
# that adds nothing, and ccache knows the result by a checksum without paths (precompile.sh).

set(standard_headers
  algorithm array atomic chrono coroutine cstdint functional map memory mutex optional span string string_view
  unordered_map unordered_set utility variant vector
  fmt/format.h)
# Whoever changes one of these compiles everything again, so only what changes seldom belongs here.
set(own_headers
  engine/core/empty_pointers.h
  engine/core/console.h engine/core/event.h engine/core/exception.h engine/core/guarded.h engine/core/numbers.h
  engine/core/type_of.h engine/core/unicode.h
  engine/tasks/cancellation.h engine/tasks/main_thread.h engine/tasks/task.h)

set(precompiled_source /usr/include/stdc-predef.h)
set_source_files_properties(${precompiled_source} PROPERTIES LANGUAGE CXX)

function(nimbra_precompile name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "HEADERS;LINK")
  add_library(${name} OBJECT EXCLUDE_FROM_ALL ${precompiled_source})
  set_target_properties(${name} PROPERTIES CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/cmake/precompile.sh)
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${name} PRIVATE fmt::fmt ${arg_LINK})
  target_compile_options(${name} PRIVATE -xc++-header -fpch-instantiate-templates "SHELL:-Xclang -fno-pch-timestamp")
  foreach(header IN LISTS standard_headers own_headers arg_HEADERS)
    target_compile_options(${name} PRIVATE "SHELL:-include ${header}")
  endforeach()
  # Other objects wait for a custom target, but not for the objects of a library.
  add_custom_target(${name}_ready DEPENDS $<TARGET_OBJECTS:${name}>)
endfunction()

nimbra_precompile(precompiled)
nimbra_precompile(precompiled_optimized)
target_compile_options(precompiled_optimized PRIVATE ${optimized_options})
if(NIMBRA_TESTS)
  nimbra_precompile(precompiled_for_tests HEADERS gmock/gmock.h LINK GTest::gmock)
endif()

function(nimbra_use_precompiled target name)
  add_dependencies(${target} ${name}_ready)
  target_compile_options(${target} PRIVATE "SHELL:-include-pch \"$<TARGET_OBJECTS:${name}>\"")
  if(CCACHE)
    set(folder CMakeFiles/${name}.dir)
    set(checksum ${CMAKE_BINARY_DIR}/${folder}${precompiled_source}.o.sum)
    set_target_properties(${target} PROPERTIES CXX_COMPILER_LAUNCHER
      "env;CCACHE_IGNOREHEADERS=${folder}/;CCACHE_EXTRAFILES=${checksum};${CMAKE_CXX_COMPILER_LAUNCHER}")
  endif()
endfunction()

# tools/typegen reads these headers for every library, too. It sees marks in them that the compiler doesn't, and uses neither
# the sanitizers nor the optimiser, so it has a copy of its own.
set(typegen_flags -std=c++${CMAKE_CXX_STANDARD})
if(CMAKE_CROSSCOMPILING)
  list(APPEND typegen_flags --target=${CMAKE_LIBRARY_ARCHITECTURE} --sysroot=${CMAKE_SYSROOT})
endif()
set(precompiled_for_typegen ${CMAKE_BINARY_DIR}/precompiled_for_typegen.pch)
set(includes ${standard_headers} ${own_headers})
list(TRANSFORM includes PREPEND -include)
add_custom_command(
  OUTPUT ${precompiled_for_typegen}
  COMMAND ${CMAKE_CXX_COMPILER} -xc++-header ${typegen_flags} -DNIMBRA_TYPEGEN -Dfinal= -w -I${CMAKE_SOURCE_DIR}/src ${includes}
    -MD -MF ${precompiled_for_typegen}.d ${precompiled_source} -o ${precompiled_for_typegen}
  DEPFILE ${precompiled_for_typegen}.d
  COMMENT "Reading the headers that all types need"
  VERBATIM)
add_custom_target(precompiled_for_typegen_ready DEPENDS ${precompiled_for_typegen})
