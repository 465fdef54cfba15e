# Flags that hold for every target: the precompiled headers fit only code that is compiled alike.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -DNDEBUG")

set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/lib)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)
set(CMAKE_BUILD_RPATH "$ORIGIN/../lib")  # for libraries that are loaded late

# Thread-locals of a shared library cost a call each unless the library is known to load at start.
add_compile_options(-fPIC -ftls-model=initial-exec -fdiagnostics-color)
# As on x86-64, floats are rounded after each multiplication and each addition, and a plain char has a sign.
if(NOT CMAKE_SYSTEM_PROCESSOR STREQUAL x86_64)
  add_compile_options(-ffp-contract=off -fsigned-char)
endif()
# Registration by static initialisers needs every linked library to load, used by name or not.
add_link_options(-fuse-ld=lld -Wl,--no-as-needed)
# The program has a quarter of a million addresses to put right at each start, and with sanitizers millions. That goes faster
# when they are packed.
add_link_options(-Wl,-z,pack-relative-relocs)

set(NIMBRA_SANITIZE "" CACHE STRING "Sanitizers, as -fsanitize takes them")

# Tests are compiled often and run briefly; what they run for long is optimised. A debugger wants neither.
option(NIMBRA_DEBUGGER "Let a debugger show every variable" OFF)
if(NIMBRA_DEBUGGER)
  set(symbols "-g -fno-plt")  # where there are stubs between libraries, breakpoints stop in these, too
else()
  set(symbols -g1)
  set(optimized_options $<$<CONFIG:Debug>:-O1>)
endif()
list(APPEND optimized_options -fno-semantic-interposition)
set(CMAKE_CXX_FLAGS_DEBUG "-O0 ${symbols} -fno-omit-frame-pointer -D_GLIBCXX_ASSERTIONS")

add_link_options($<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,SHARED_LIBRARY>:-Wl,-z,defs>)
if(NIMBRA_SANITIZE)
  add_compile_options(-fsanitize=${NIMBRA_SANITIZE} -fno-sanitize-recover=all)
  # The sanitizers' run-time as a shared library, so that ours have no open symbols.
  add_link_options(-fsanitize=${NIMBRA_SANITIZE} -shared-libsan)
  execute_process(
    COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=libclang_rt.asan-${CMAKE_SYSTEM_PROCESSOR}.so
    OUTPUT_VARIABLE runtime OUTPUT_STRIP_TRAILING_WHITESPACE COMMAND_ERROR_IS_FATAL ANY)
  cmake_path(GET runtime PARENT_PATH runtime)
  list(APPEND CMAKE_BUILD_RPATH ${runtime})
endif()

add_compile_options(
  -Wall -Wextra
  -Wcomma
  -Wconditional-uninitialized
  -Wextra-semi
  -Wimplicit-fallthrough
  -Wnon-virtual-dtor
  -Wshadow
  -Wsuggest-override
  -Wunreachable-code
  # Every stable sort of this library version uses a function that it calls deprecated itself.
  -Wno-deprecated-declarations
  # Generated code defines the entries of the type table.
  -Wno-undefined-var-template
  # A record may name only the fields that differ from their defaults.
  -Wno-missing-field-initializers
  -Wno-missing-designated-field-initializers)

# Every checkout on a machine shares one cache, so no output should hold a checkout's own path.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER
    env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
    CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
  add_compile_options(-ffile-compilation-dir=. -ffile-prefix-map=${CMAKE_SOURCE_DIR}/=)
endif()
