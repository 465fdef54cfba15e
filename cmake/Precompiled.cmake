# One compiled copy of the heavy headers that nearly every file reads. A file still includes what it uses.
#
# CMake's own precompiled headers carry the path of the build, and with it no two checkouts share what ccache keeps.
# Here the headers are named on the command line, and the file compiled is one that every machine has at the same
# place and that adds nothing.

set(headers
  algorithm array atomic chrono coroutine cstdint functional map memory mutex optional span string string_view
  unordered_map unordered_set utility variant vector
  fmt/format.h)

set(source /usr/include/stdc-predef.h)
set_source_files_properties(${source} PROPERTIES LANGUAGE CXX)
add_library(precompiled OBJECT ${source})
target_link_libraries(precompiled PRIVATE fmt::fmt)
target_compile_options(precompiled PRIVATE -xc++-header -fpch-instantiate-templates "SHELL:-Xclang -fno-pch-timestamp")
foreach(header IN LISTS headers)
  target_compile_options(precompiled PRIVATE "SHELL:-include ${header}")
endforeach()

# Other objects wait for a custom target, but not for the objects of a library.
add_custom_target(precompiled_ready DEPENDS $<TARGET_OBJECTS:precompiled>)

function(nimbra_use_precompiled target)
  add_dependencies(${target} precompiled_ready)
  target_compile_options(${target} PRIVATE "SHELL:-include-pch $<TARGET_OBJECTS:precompiled>")
endfunction()
