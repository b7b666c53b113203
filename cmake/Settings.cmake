set(CMAKE_CXX_STANDARD 23)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE OFF)  # by hand below: programs too are -fPIC
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
# A changed .cpp must not link every program again.
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)

find_program(CCACHE ccache)
if(CCACHE)
    # Objects of other checkouts fit, but for a debugger, which would show their sources.
    set(share CCACHE_NOHASHDIR=1)
    if(QUVELO_DEBUG)
        set(share "")
    endif()
    # It tells languages apart, as messages differ: everybody's are English.
    set(CMAKE_CXX_COMPILER_LAUNCHER
        ${CMAKE_COMMAND} -E env --unset=LC_ALL --unset=LC_CTYPE --unset=LC_MESSAGES LANG=C.UTF-8
        CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} ${share} CCACHE_PCH_EXTSUM=1 CCACHE_MAXSIZE=15G
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
        ${CCACHE})
endif()

# Everything must be compiled alike, or the precompiled headers don't fit.
# On x86 the first two change nothing; on ARM `char` would have no sign, and a product and its sum be rounded once.
add_compile_options(-fsigned-char -ffp-contract=off -fPIC -Wall -Wextra -Wno-deprecated-declarations
    -Wno-missing-designated-field-initializers)
add_link_options(-fuse-ld=mold)

if(QUVELO_DEBUG)
    add_compile_options(-O0 -g)
elseif(QUVELO_TESTS)
    # The checks left out cost a quarter of the time and half of the space, and find little.
    set(sanitizers -fsanitize=address,undefined -fno-sanitize=null,alignment,object-size,vptr
        -fno-sanitize-recover=undefined -shared-libsan)
    add_compile_options(-fdebug-compilation-dir=. -O0 -gline-tables-only ${sanitizers})
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=libclang_rt.asan-${CMAKE_SYSTEM_PROCESSOR}.so
                    OUTPUT_VARIABLE runtime OUTPUT_STRIP_TRAILING_WHITESPACE)
    cmake_path(GET runtime PARENT_PATH runtime)
    add_link_options(${sanitizers} -Wl,-rpath,${runtime})
elseif(QUVELO_JOINED)
    # Names of functions are there without debug information, which takes a tenth of the time.
    add_compile_options(-fdebug-compilation-dir=. -O2)
else()
    add_compile_options(-fdebug-compilation-dir=. -O2 -gline-tables-only)
endif()

# Asked directly: CMake's own module asks ten times, which takes 12 s.
set(packages
    libcurl openssl grpc++ protobuf egl glesv2 bullet freetype2 harfbuzz icu-uc icu-i18n fontconfig
    libpng libjpeg openal libavcodec libavformat libavutil libswresample libswscale zlib libxxhash zxing
    sdl2)
if(NOT "${PACKAGE_FLAGS_OF}" STREQUAL "${packages}")
    execute_process(COMMAND pkg-config --cflags-only-I --libs-only-l ${packages} OUTPUT_VARIABLE flags
                    OUTPUT_STRIP_TRAILING_WHITESPACE COMMAND_ERROR_IS_FATAL ANY)
    separate_arguments(flags UNIX_COMMAND "${flags}")
    set(PACKAGE_FLAGS ${flags} CACHE INTERNAL "")
    set(PACKAGE_FLAGS_OF ${packages} CACHE INTERNAL "")
endif()
set(system_includes ${PACKAGE_FLAGS})
list(FILTER system_includes INCLUDE REGEX "^-I")
set(LIBRARIES_LINK_LIBRARIES ${PACKAGE_FLAGS})
list(FILTER LIBRARIES_LINK_LIBRARIES INCLUDE REGEX "^-l")
list(REMOVE_DUPLICATES LIBRARIES_LINK_LIBRARIES)
list(APPEND LIBRARIES_LINK_LIBRARIES boost_json boost_context meshoptimizer yuv dl pthread)
# From Debian's package, which tools/build/setup.sh unpacks, and unpacks again when it was mended.
set(v8_pattern ${CMAKE_SOURCE_DIR}/build/packages/node-*)
file(GLOB V8 ${v8_pattern})
if(NOT V8)
    execute_process(COMMAND bash ${CMAKE_SOURCE_DIR}/tools/build/setup.sh COMMAND_ERROR_IS_FATAL ANY)
endif()
file(GLOB V8 CONFIGURE_DEPENDS ${v8_pattern})
list(SORT V8 COMPARE NATURAL ORDER DESCENDING)
list(GET V8 0 V8)
set(V8 ${V8}/usr)
file(GLOB v8_library ${V8}/lib/*/libnode.so.*)
# Half of all symbols that are looked up at the start are its own: it comes first.
list(PREPEND LIBRARIES_LINK_LIBRARIES ${v8_library})
list(TRANSFORM system_includes REPLACE "^-I" "-isystem")
add_compile_options(${system_includes})
include_directories(${CMAKE_SOURCE_DIR})
include_directories(SYSTEM ${CMAKE_BINARY_DIR}/generated)
