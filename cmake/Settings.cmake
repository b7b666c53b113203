set(CMAKE_CXX_STANDARD 23)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE OFF)  # by hand below: programs too are -fPIC
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
# A changed .cpp must not link every program again.
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER
        ${CMAKE_COMMAND} -E env
        CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1 CCACHE_MAXSIZE=15G
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
        ${CCACHE})
endif()

# Everything must be compiled alike, or the precompiled headers don't fit.
add_compile_options(-fPIC -Wall -Wextra -Wno-deprecated-declarations
    -Wno-missing-designated-field-initializers -fdebug-compilation-dir=.)
add_link_options(-fuse-ld=mold)

if(QUVELO_TESTS)
    # The checks left out cost a quarter of the time and half of the space, and find little.
    set(sanitizers -fsanitize=address,undefined -fno-sanitize=null,alignment,object-size,vptr
        -fno-sanitize-recover=undefined -shared-libsan)
    add_compile_options(-O0 -gline-tables-only ${sanitizers})
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=libclang_rt.asan-x86_64.so
                    OUTPUT_VARIABLE runtime OUTPUT_STRIP_TRAILING_WHITESPACE)
    cmake_path(GET runtime PARENT_PATH runtime)
    add_link_options(${sanitizers} -Wl,-rpath,${runtime})
else()
    add_compile_options(-O2 -gline-tables-only)
endif()

find_package(PkgConfig REQUIRED)
pkg_check_modules(LIBRARIES REQUIRED
    libcurl openssl grpc++ protobuf egl glesv2 bullet freetype2 harfbuzz icu-uc icu-i18n fontconfig
    libpng libjpeg openal libavcodec libavformat libavutil libswresample libswscale zlib libxxhash zxing
    sdl2)
list(APPEND LIBRARIES_LINK_LIBRARIES boost_json yuv dl pthread)
list(TRANSFORM LIBRARIES_INCLUDE_DIRS PREPEND -isystem OUTPUT_VARIABLE system_includes)
if(LIBRARIES_INCLUDE_DIRS)
    add_compile_options(${system_includes})
endif()
include_directories(${CMAKE_SOURCE_DIR})
include_directories(SYSTEM ${CMAKE_BINARY_DIR}/generated)
