# The functions that a folder's CMakeLists.txt is written with.

# Tests are linked often, so they share their libraries. Other programs hold theirs, because loading a hundred of them took
# longer than all else at the start.
if(NIMBRA_SANITIZE)
  set(library_kind SHARED)
else()
  set(library_kind STATIC)
  set(CMAKE_ENABLE_EXPORTS ON)  # for libraries that are loaded late
endif()

# nimbra_library(<target> [OPTIMIZED] [FUZZED] [LATE] [LINK <libraries>...] [PRIVATE <libraries>...]
#                [TYPES [ASSEMBLY <name>] [HEADERS <headers>...]])
#
# A library of all sources in this folder and below, built when a program needs it; a folder further down with a
# CMakeLists.txt is a library of its own, and a main.cpp is left to the program that goes with it. LINK is for libraries that
# its headers show, PRIVATE for those that only its sources use. With TYPES the descriptors of the types marked in its
# headers are generated and compiled in; the C# reference source is <build>/gen/<target>/<assembly>.cs. C# that stands
# beside the headers and is named like them, in small letters, becomes part of both: see src/engine/core/reflect.h.
# HEADERS names the only ones with types for others, where a library is otherwise closed.
# OPTIMIZED is for code that tests run for long: it is compiled with optimisation for them, too.
# FUZZED is for readers of outside data: fuzzers are told which of its branches they reached.
# LATE is for a library that programs don't link, but load when they need it: see src/engine/core/late_library.h.
function(nimbra_library target)
  cmake_parse_arguments(PARSE_ARGV 1 arg "TYPES;OPTIMIZED;FUZZED;LATE" "ASSEMBLY" "LINK;PRIVATE;HEADERS")
  nimbra_check_arguments(nimbra_library)
  nimbra_find(sources *.cpp)
  list(REMOVE_ITEM sources ${CMAKE_CURRENT_SOURCE_DIR}/main.cpp)
  set(kind ${library_kind})
  if(arg_LATE AND kind STREQUAL STATIC)
    set(kind SHARED)
    list(FILTER arg_LINK EXCLUDE REGEX "^engine_")  # the program has them already
    list(FILTER arg_PRIVATE EXCLUDE REGEX "^engine_")
    list(APPEND arg_PRIVATE fmt::fmt -Wl,-z,undefs)
  endif()
  add_library(${target} ${kind} EXCLUDE_FROM_ALL ${sources})
  if(NOT arg_LATE)
    set_property(GLOBAL APPEND PROPERTY NIMBRA_LIBRARIES ${target})
  endif()
  if(kind STREQUAL STATIC)
    # With the flags of a shared library, whose objects may lie in the compiler's cache.
    set_target_properties(${target} PROPERTIES POSITION_INDEPENDENT_CODE ON)
    target_compile_definitions(${target} PRIVATE ${target}_EXPORTS)
  endif()
  target_include_directories(${target} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${target} PUBLIC ${arg_LINK} PRIVATE ${arg_PRIVATE})
  nimbra_batch(${target})
  if(arg_OPTIMIZED)
    target_compile_options(${target} PRIVATE ${optimized_options})
    target_link_options(${target} PRIVATE -Wl,-Bsymbolic-functions)
    nimbra_use_precompiled(${target} precompiled_optimized)
  else()
    nimbra_use_precompiled(${target} precompiled)
  endif()
  if(arg_FUZZED AND NIMBRA_SANITIZE MATCHES address)
    target_compile_options(${target} PRIVATE -fsanitize-coverage=inline-8bit-counters,pc-table)
  endif()
  if(arg_TYPES)
    if(NOT arg_ASSEMBLY)
      set(arg_ASSEMBLY ${target})
    endif()
    list(TRANSFORM arg_HEADERS PREPEND ${CMAKE_CURRENT_SOURCE_DIR}/)
    nimbra_generate_types(${target} ${arg_ASSEMBLY} ${arg_HEADERS})
    set_property(GLOBAL APPEND PROPERTY NIMBRA_TYPED_LIBRARIES ${target})
  endif()
endfunction()

# nimbra_program(<target> [MAIN] [LINK <libraries>...])
#
# A program of all sources in this folder and below; with MAIN, where the others make a library, of main.cpp alone.
function(nimbra_program target)
  cmake_parse_arguments(PARSE_ARGV 1 arg "MAIN" "" "LINK")
  nimbra_check_arguments(nimbra_program)
  if(arg_MAIN)
    set(sources main.cpp)
  else()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
  endif()
  nimbra_executable(${target} ${sources} LINK ${arg_LINK})
  if(NIMBRA_SANITIZE STREQUAL "thread")
    set_target_properties(${target} PROPERTIES EXCLUDE_FROM_ALL ON)
  endif()
endfunction()

# nimbra_test(<library> [TYPES] [REFERENCE] [DRAWS] [SHARDS <count>] [LINK <libraries>...] [THREADS <names>...])
#
# One GoogleTest program <library>_test of all sources in this folder, known to ctest as <library>. With TYPES its
# headers' marked types stand in the table. REFERENCE is for tests that compile C# as they run: beside the program lies
# <library>_test.dll, the reference of all that the program links, which `CompileGuest` uses. With DRAWS all run a second
# time, as on a device that has no more than OpenGL ES 3.1 asks for. With SHARDS the cases are dealt out to so many
# processes. THREADS names the <name>_test.cpp where threads meet: these run under the thread sanitizer, too.
function(nimbra_test library)
  cmake_parse_arguments(PARSE_ARGV 1 arg "TYPES;REFERENCE;DRAWS" "SHARDS" "LINK;THREADS")
  nimbra_check_arguments(nimbra_test)
  file(GLOB sources CONFIGURE_DEPENDS *.cpp)
  if(NIMBRA_SANITIZE STREQUAL "thread")
    if(NOT arg_THREADS)
      return()
    endif()
    list(FILTER sources EXCLUDE REGEX "_test\\.cpp$")
    list(TRANSFORM arg_THREADS APPEND _test.cpp)
    list(APPEND sources ${arg_THREADS})
  endif()
  nimbra_executable(${library}_test ${sources}
    PRECOMPILED precompiled_for_tests LINK ${library} ${arg_LINK} GTest::gmock test_main)
  target_include_directories(${library}_test PRIVATE ${CMAKE_SOURCE_DIR}/tests)
  if(arg_TYPES)
    nimbra_generate_types(${library}_test ${library}_test)
  endif()
  if(arg_REFERENCE)
    nimbra_expect_reference(${library}_test)
  endif()
  if(NOT arg_SHARDS)
    set(arg_SHARDS 1)
  endif()
  foreach(shard RANGE 1 ${arg_SHARDS})
    set(name ${library})
    if(arg_SHARDS GREATER 1)
      string(APPEND name .${shard})
    endif()
    math(EXPR index "${shard} - 1")
    # Each case has a process of its own, which would look up the same functions anew. So the first process does.
    set(environment GTEST_TOTAL_SHARDS=${arg_SHARDS} GTEST_SHARD_INDEX=${index} LD_BIND_NOW=1
      TSAN_OPTIONS=suppressions=${CMAKE_SOURCE_DIR}/cmake/thread_sanitizer.txt)
    set(runs ${name})
    add_test(NAME ${name} COMMAND ${library}_test WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_tests_properties(${name} PROPERTIES ENVIRONMENT "${environment}")
    if(arg_THREADS)
      set_tests_properties(${name} PROPERTIES LABELS threads)
    endif()
    if(arg_DRAWS)
      list(APPEND runs ${name}.least)
      add_test(NAME ${name}.least COMMAND ${library}_test WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
      # The first run has looked for leaks.
      set_tests_properties(${name}.least PROPERTIES ENVIRONMENT "${environment};NIMBRA_GPU=least;ASAN_OPTIONS=detect_leaks=0")
    endif()
    # Long ones, which have been dealt out, begin first.
    set_tests_properties(${runs} PROPERTIES PROCESSORS 2 COST ${arg_SHARDS})
  endforeach()
endfunction()

# nimbra_test_csharp(<library> LINK <libraries>...)
#
# Compiles the folder's *Client.cs against the reference sources of these libraries, as hot code does.
function(nimbra_test_csharp library)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "LINK")
  nimbra_check_arguments(nimbra_test_csharp)
  if(TARGET ${library}_test)
    file(GLOB clients CONFIGURE_DEPENDS *Client.cs)
    if(NOT clients)
      message(FATAL_ERROR "${CMAKE_CURRENT_SOURCE_DIR} has no *Client.cs to compile.")
    endif()
    list(TRANSFORM arg_LINK REPLACE "(.+)" "$<TARGET_PROPERTY:\\1,CSHARP_REFERENCE>")
    add_test(NAME ${library}_csharp
      COMMAND mcs -nologo -warnaserror -target:library -out:${CMAKE_BINARY_DIR}/gen/${library}/client.dll
        ${clients} ${arg_LINK}
      COMMAND_EXPAND_LISTS)
  endif()
endfunction()

# nimbra_reference(<target> <file> LINK <libraries>...)
#
# The assembly that hot code compiles against, of these libraries' reference sources. Beside it comes the XML file from
# which editors show its documentation. What only games that were compiled earlier use stands between `#if !REFERENCE`
# and `#endif`.
function(nimbra_reference target file)
  cmake_parse_arguments(PARSE_ARGV 2 arg "" "" "LINK")
  nimbra_check_arguments(nimbra_reference)
  list(TRANSFORM arg_LINK REPLACE "(.+)" "$<TARGET_PROPERTY:\\1,CSHARP_REFERENCE>" OUTPUT_VARIABLE sources)
  # The compiler's own assemblies lack these attributes, which the interpreter knows.
  list(APPEND sources ${CMAKE_SOURCE_DIR}/src/engine/hot/library/serialization/DataContracts.cs)
  cmake_path(REPLACE_EXTENSION file LAST_ONLY xml OUTPUT_VARIABLE documentation)
  add_custom_command(
    OUTPUT ${file}
    BYPRODUCTS ${documentation}
    COMMAND mcs -nologo -nowarn:1591 -define:REFERENCE -target:library -out:${file} -doc:${documentation} ${sources}
    COMMAND sed -i "s/::/./g" ${documentation}  # what comments name is written as in C#
    DEPENDS ${sources}
    COMMENT "Compiling ${target}"
    COMMAND_EXPAND_LISTS VERBATIM)
  add_custom_target(${target} DEPENDS ${file})
endfunction()

# nimbra_embed(<target> <file> <name>)
#
# Puts a file's bytes into the target, from <name>Begin to <name>End.
function(nimbra_embed target file name)
  set(object ${CMAKE_CURRENT_BINARY_DIR}/${name}.o)
  add_custom_command(
    OUTPUT ${object}
    COMMAND ${CMAKE_CXX_COMPILER} -c -DNAME=${name} "-DFILE=\"${file}\"" ${CMAKE_SOURCE_DIR}/cmake/embed.S -o ${object}
    DEPENDS ${file} ${CMAKE_SOURCE_DIR}/cmake/embed.S
    VERBATIM)
  target_sources(${target} PRIVATE ${object})
endfunction()

# nimbra_bench(<name> [TYPES] [REFERENCE] [LINK <libraries>...])
#
# The Google Benchmark program <name>_bench of <name>.cpp. With TYPES the marked types of <name>.h stand in the table;
# REFERENCE is what it is for tests.
function(nimbra_bench name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "TYPES;REFERENCE" "" "LINK")
  nimbra_check_arguments(nimbra_bench)
  nimbra_executable(${name}_bench ${name}.cpp LINK ${arg_LINK} benchmark::benchmark_main)
  target_include_directories(${name}_bench PRIVATE ${CMAKE_SOURCE_DIR}/tests)
  if(arg_TYPES)
    nimbra_generate_types(${name}_bench ${name}_bench ${CMAKE_CURRENT_SOURCE_DIR}/${name}.h)
  endif()
  if(arg_REFERENCE)
    nimbra_expect_reference(${name}_bench)
  endif()
endfunction()

# nimbra_fuzzer(<name> [LINK <libraries>...])
#
# The libFuzzer program <name>_fuzzer of <name>.cpp. Seeds are the files in the folder <name>, if there is one.
function(nimbra_fuzzer name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "LINK")
  nimbra_check_arguments(nimbra_fuzzer)
  # The fuzzer's main program, linked by its name: after -fsanitize=fuzzer the other sanitizers would load too late.
  execute_process(
    COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=libclang_rt.fuzzer-${CMAKE_SYSTEM_PROCESSOR}.a
    OUTPUT_VARIABLE main OUTPUT_STRIP_TRAILING_WHITESPACE COMMAND_ERROR_IS_FATAL ANY)
  nimbra_executable(${name}_fuzzer ${name}.cpp LINK ${main} ${arg_LINK})
  set_target_properties(${name}_fuzzer PROPERTIES EXCLUDE_FROM_ALL ON)
endfunction()

# The files in this folder and below, without those of libraries further down.
function(nimbra_find result pattern)
  file(GLOB_RECURSE found CONFIGURE_DEPENDS ${pattern})
  file(GLOB_RECURSE lists CONFIGURE_DEPENDS CMakeLists.txt)
  list(REMOVE_ITEM lists ${CMAKE_CURRENT_SOURCE_DIR}/CMakeLists.txt)
  foreach(list IN LISTS lists)
    cmake_path(GET list PARENT_PATH folder)
    list(FILTER found EXCLUDE REGEX "^${folder}/")
  endforeach()
  set(${result} ${found} PARENT_SCOPE)
endfunction()

function(nimbra_executable target)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "PRECOMPILED" "LINK")
  if(NOT arg_PRECOMPILED)
    set(arg_PRECOMPILED precompiled)
  endif()
  add_executable(${target} ${arg_UNPARSED_ARGUMENTS})
  set_property(GLOBAL APPEND PROPERTY NIMBRA_PROGRAMS ${target})
  target_include_directories(${target} PRIVATE ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${target} PRIVATE ${arg_LINK})
  nimbra_use_precompiled(${target} ${arg_PRECOMPILED})
  nimbra_batch(${target})
endfunction()

# Of the headers that follow the assembly's name, or else of all in this folder and below.
function(nimbra_generate_types target assembly)
  set(typegen ${CMAKE_SOURCE_DIR}/tools/typegen)
  set(output ${CMAKE_BINARY_DIR}/gen/${target})
  set(headers ${ARGN})
  if(NOT headers)
    nimbra_find(headers *.h)
    nimbra_find(companions *.cs)
    list(FILTER companions INCLUDE REGEX "/[a-z0-9_]+\\.cs$")
  endif()
  file(GLOB scripts CONFIGURE_DEPENDS ${typegen}/*.py)
  if(companions)
    set(embedded ${target}_companions)
  endif()
  set(includes $<TARGET_PROPERTY:${target},INCLUDE_DIRECTORIES>)
  set(defines $<TARGET_PROPERTY:${target},COMPILE_DEFINITIONS>)

  # A large table is compiled in several files, of some 100 types at most.
  set(marks 0)
  foreach(header IN LISTS headers)
    file(STRINGS ${header} found REGEX "REFLECT\\(")
    list(LENGTH found count)
    math(EXPR marks "${marks} + ${count}")
  endforeach()
  math(EXPR last "${marks} / 100")
  set(tables)
  foreach(part RANGE ${last})
    list(APPEND tables ${output}/types${part}.cpp)
  endforeach()

  # Ninja looks at the outputs again afterwards: what typegen leaves untouched rebuilds nothing.
  add_custom_command(
    OUTPUT ${tables} ${output}/${assembly}.cs
    COMMAND /usr/bin/python3 ${typegen}/typegen.py
      --assembly ${assembly}
      --out ${tables}
      --csharp ${output}/${assembly}.cs
      --depfile ${output}/types.d
      "$<$<BOOL:${embedded}>:--companions;${embedded}>"
      --headers ${headers}
      -- -x c++ ${typegen_flags} -include-pch ${precompiled_for_typegen}
      "$<$<BOOL:${includes}>:-I$<JOIN:${includes},;-I>>"
      "$<$<BOOL:${defines}>:-D$<JOIN:${defines},;-D>>"
    DEPENDS ${headers} ${scripts} ${precompiled_for_typegen}
    DEPFILE ${output}/types.d
    COMMENT "Generating types of ${target}"
    COMMAND_EXPAND_LISTS VERBATIM)
  target_sources(${target} PRIVATE ${tables})
  # Much of them never runs. Inlined less, they take a quarter less time to compile, and nothing that runs is slower.
  set_source_files_properties(${tables} PROPERTIES COMPILE_OPTIONS -mllvm=-inline-threshold=50)
  # A command waits for whatever all of its targets wait for; this one waits for nothing.
  add_custom_target(${target}_types DEPENDS ${tables})
  set(sources ${output}/${assembly}.cs ${companions})
  set_target_properties(${target} PROPERTIES CSHARP_REFERENCE "${sources}")
  if(companions)
    set_property(GLOBAL APPEND PROPERTY NIMBRA_TARGETS_WITH_CSHARP ${target})
    set(others $<TARGET_PROPERTY:${target},CSHARP_OF_OTHERS>)
    file(WRITE ${output}/none.cs "")
    add_custom_command(
      OUTPUT ${output}/companions.dll
      COMMAND mcs -nologo -target:library -out:${output}/others.dll ${output}/none.cs ${others}
      COMMAND mcs -nologo -langversion:7.2 -optimize+ -warnaserror -target:library -out:${output}/companions.dll
        -r:${output}/others.dll ${sources}
      DEPENDS ${sources} ${others}
      COMMENT "Compiling the C# of ${target}"
      COMMAND_EXPAND_LISTS VERBATIM)
    nimbra_embed(${target} ${output}/companions.dll ${embedded})
  endif()
endfunction()

function(nimbra_expect_reference program)
  set_property(GLOBAL APPEND PROPERTY NIMBRA_PROGRAMS_WITH_REFERENCE ${program})
  set_property(TARGET ${program} APPEND PROPERTY LINK_DEPENDS ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${program}.dll)
endfunction()

# Call it once all targets are there. The C# of a target, and that which a program compiles, can use whatever the target
# links; this finds those sources.
function(nimbra_connect_csharp)
  get_property(libraries GLOBAL PROPERTY NIMBRA_LIBRARIES)
  get_property(targets GLOBAL PROPERTY NIMBRA_TARGETS_WITH_CSHARP)
  foreach(target IN LISTS targets)
    set(held)
    nimbra_gather_held(${target})
    foreach(library IN LISTS held)
      get_target_property(sources ${library} CSHARP_REFERENCE)
      if(sources)
        set_property(TARGET ${target} APPEND PROPERTY CSHARP_OF_OTHERS ${sources})
      endif()
    endforeach()
  endforeach()
  get_property(programs GLOBAL PROPERTY NIMBRA_PROGRAMS_WITH_REFERENCE)
  foreach(program IN LISTS programs)
    set(held)
    nimbra_gather_held(${program})
    nimbra_reference(${program}_reference ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${program}.dll LINK ${program} ${held})
  endforeach()
endfunction()

# Call it once all targets are there. Types and much else register themselves as a program starts, so a program takes all of
# the libraries that it holds, each after those that it uses.
function(nimbra_link_programs)
  if(library_kind STREQUAL STATIC)
    get_property(programs GLOBAL PROPERTY NIMBRA_PROGRAMS)
    get_property(libraries GLOBAL PROPERTY NIMBRA_LIBRARIES)
    foreach(program IN LISTS programs)
      set(held)
      nimbra_gather_held(${program})
      list(TRANSFORM held REPLACE "(.+)" "$<TARGET_FILE:\\1>")
      list(JOIN held "," held)
      target_link_options(${program} PRIVATE "LINKER:--whole-archive,${held},--no-whole-archive")
    endforeach()
  endif()
endfunction()

function(nimbra_gather_held target)
  get_target_property(linked ${target} LINK_LIBRARIES)
  foreach(library IN LISTS linked)
    if(library IN_LIST libraries AND NOT library IN_LIST held)
      nimbra_gather_held(${library})
      list(APPEND held ${library})
    endif()
  endforeach()
  set(held ${held} PARENT_SCOPE)
endfunction()

macro(nimbra_check_arguments function)
  if(arg_UNPARSED_ARGUMENTS)
    message(FATAL_ERROR "${function}: what is '${arg_UNPARSED_ARGUMENTS}'?")
  endif()
endmacro()
