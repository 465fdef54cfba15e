# Every outside library, found once and known everywhere. Its Debian package stands in tools/packages.txt.

set(CMAKE_FIND_PACKAGE_TARGETS_GLOBAL ON)

find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)

find_package(fmt REQUIRED)        # fmt::fmt
find_package(glm REQUIRED)        # glm::glm
find_package(CURL REQUIRED)       # CURL::libcurl
find_package(OpenSSL REQUIRED)    # OpenSSL::Crypto, OpenSSL::SSL
find_package(ZLIB REQUIRED)       # ZLIB::ZLIB
find_package(PNG REQUIRED)        # PNG::PNG
find_package(JPEG REQUIRED)       # JPEG::JPEG
find_package(TBB REQUIRED)        # TBB::tbb
pkg_check_modules(libzip REQUIRED IMPORTED_TARGET GLOBAL libzip)  # PkgConfig::libzip
pkg_check_modules(tinygltf REQUIRED IMPORTED_TARGET GLOBAL tinygltf)  # PkgConfig::tinygltf
pkg_check_modules(sndfile REQUIRED IMPORTED_TARGET GLOBAL sndfile)  # PkgConfig::sndfile
pkg_check_modules(mpg123 REQUIRED IMPORTED_TARGET GLOBAL libmpg123)  # PkgConfig::mpg123
pkg_check_modules(ffmpeg REQUIRED IMPORTED_TARGET GLOBAL
  libavformat libavcodec libswresample libswscale libavutil)  # PkgConfig::ffmpeg
pkg_check_modules(openal REQUIRED IMPORTED_TARGET GLOBAL openal)  # PkgConfig::openal
pkg_check_modules(epoxy REQUIRED IMPORTED_TARGET GLOBAL epoxy)  # PkgConfig::epoxy
pkg_check_modules(fontconfig REQUIRED IMPORTED_TARGET GLOBAL fontconfig)  # PkgConfig::fontconfig
pkg_check_modules(harfbuzz REQUIRED IMPORTED_TARGET GLOBAL harfbuzz)  # PkgConfig::harfbuzz
pkg_check_modules(fribidi REQUIRED IMPORTED_TARGET GLOBAL fribidi)  # PkgConfig::fribidi
pkg_check_modules(unibreak REQUIRED IMPORTED_TARGET GLOBAL libunibreak)  # PkgConfig::unibreak
pkg_check_modules(sdl2 REQUIRED IMPORTED_TARGET GLOBAL sdl2)  # PkgConfig::sdl2
pkg_check_modules(wayland REQUIRED IMPORTED_TARGET GLOBAL wayland-client wayland-egl)  # PkgConfig::wayland
pkg_check_modules(bullet REQUIRED IMPORTED_TARGET GLOBAL bullet)  # PkgConfig::bullet
get_target_property(bullet_libraries PkgConfig::bullet INTERFACE_LINK_LIBRARIES)
list(FILTER bullet_libraries EXCLUDE REGEX SoftBody)  # nobody needs it, and every start would load it
set_target_properties(PkgConfig::bullet PROPERTIES INTERFACE_LINK_LIBRARIES "${bullet_libraries}")
pkg_check_modules(box2d REQUIRED IMPORTED_TARGET GLOBAL box2d)  # PkgConfig::box2d
find_package(Freetype REQUIRED)  # Freetype::Freetype

# Who only plays needs none of these: ./nimbra installs their packages, and sets the options, for the verbs that build tests
# or measure.
option(NIMBRA_TESTS "Build the tests, and the fuzzers where there is an address sanitizer" OFF)
option(NIMBRA_BENCH "Build what measures speed" OFF)
if(NIMBRA_TESTS OR NIMBRA_BENCH)
  find_package(GTest REQUIRED)      # GTest::gtest, GTest::gmock
endif()
if(NIMBRA_BENCH)
  find_package(benchmark REQUIRED)  # benchmark::benchmark_main
  find_package(spdlog REQUIRED)     # spdlog::spdlog
endif()
