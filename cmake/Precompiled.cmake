# One precompiled header with the standard library and GLM, one with GoogleTest besides; nothing that
# changes is in them. Folders that live on the messages of the world's servers have a third one, and joined
# sources one for all.
#
# Built here rather than by CMake's own command, because ccache shares objects between checkouts
# only when the path is relative and a .sum file stands for the content.

# Protobuf's headers name their own path, which must not tell one checkout from another.
set(precompiled_flags -std=c++23 -I${CMAKE_SOURCE_DIR} -isystem ${CMAKE_BINARY_DIR}/generated
    -fmacro-prefix-map=${CMAKE_SOURCE_DIR}=.)
get_directory_property(options COMPILE_OPTIONS)
list(APPEND precompiled_flags ${options})

function(precompile name)
    set(header ${CMAKE_SOURCE_DIR}/cmake/${name}.h)
    set(result ${CMAKE_BINARY_DIR}/${name}.pch)
    add_custom_command(
        OUTPUT ${result} ${result}.sum
        COMMAND ${CMAKE_CXX_COMPILER} ${precompiled_flags} -Xclang -fno-pch-timestamp
                -fpch-instantiate-templates -MD -MT ${result} -MF ${result}.d
                -x c++-header ${header} -o ${result}
        COMMAND sh -c "sum=$1; shift; \"$@\" | grep -v '^#' | sha256sum > \"$sum\"" sum ${result}.sum
                ${CMAKE_CXX_COMPILER} ${precompiled_flags} -x c++-header -E ${header}
        DEPENDS ${header} ${ARGN}
        DEPFILE ${result}.d
        VERBATIM)
    add_custom_target(${name}-precompiled DEPENDS ${result})
endfunction()

set(messages ${CMAKE_BINARY_DIR}/generated/module/app/world-protocol/qw.pb.h)
precompile(Standard)
if(QUVELO_JOINED)
    precompile(Joined ${messages})
else()
    precompile(Messages ${messages})
endif()
if(QUVELO_TESTS)
    precompile(Testing)
endif()

# Once for each target, with all its sources. Ninja works in the build folder, so the name alone finds the file.
function(use_precompiled target name)
    target_compile_options(${target} PRIVATE
        "SHELL:-Xclang -include-pch -Xclang ${name}.pch"
        "SHELL:-Xclang -fno-pch-timestamp")
    get_target_property(sources ${target} SOURCES)
    set_property(SOURCE ${sources} TARGET_DIRECTORY ${target}
                 APPEND PROPERTY OBJECT_DEPENDS ${CMAKE_BINARY_DIR}/${name}.pch)
    add_dependencies(${target} ${name}-precompiled)
endfunction()
