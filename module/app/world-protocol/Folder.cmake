# The message classes are made while configuring, so that no other folder has to wait for them, and are
# compiled without sanitizers, which would double their time.
set(generated ${CMAKE_BINARY_DIR}/generated/module/app/world-protocol)
set(messages "")
foreach(schema common qw)
    set(source ${FOLDER_PATH}/${schema}.proto)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${source})
    list(APPEND messages ${generated}/${schema}.pb.cc)
    if(${source} IS_NEWER_THAN ${generated}/${schema}.pb.cc)
        file(MAKE_DIRECTORY ${generated})
        execute_process(COMMAND protoc --proto_path=${FOLDER_PATH} --cpp_out=${generated} ${source}
                        COMMAND_ERROR_IS_FATAL ANY)
    endif()
endforeach()

add_library(${FOLDER_TARGET}.messages OBJECT ${messages})
target_compile_options(${FOLDER_TARGET}.messages PRIVATE -w -g0)
if(QUVELO_TESTS)
    target_compile_options(${FOLDER_TARGET}.messages PRIVATE -fno-sanitize=all)
endif()
list(APPEND objects $<TARGET_OBJECTS:${FOLDER_TARGET}.messages>)

use_precompiled(${FOLDER_TARGET} Messages)
