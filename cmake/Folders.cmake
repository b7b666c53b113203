# Sources are found by pattern: adding a file edits no list.
#
#   Thing.cpp       the folder's code
#   ThingTest.cpp   one test program a folder, in the test build
#   ThingBench.cpp  one benchmark program a folder, in the release build
#   Main.cpp        a program's start, never part of a library
#
# A folder with special needs has a Folder.cmake, included right after its target was made. It finds the
# target's name in FOLDER_TARGET and the folder's path in FOLDER_PATH.

set(library_objects "")

# Whose sources live on the messages of the servers of worlds and parties.
set(with_messages "^(module/app/(entry|party|samples|world|world-network|world-protocol)|servers/room)(/|$)")

# Many sources at once take half of the time, as most of it goes to headers and templates that they share. Whoever
# changes the same file again and again would compile its neighbours with it. Not CMake's own way: its joined files name the
# checkout's path, so that no other checkout could take their objects.
if(QUVELO_JOINED)
    set(joined ${CMAKE_BINARY_DIR}/joined)
    execute_process(COMMAND python3 tools/build/joined.py ${joined} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
                    COMMAND_ERROR_IS_FATAL ANY)
    file(GLOB_RECURSE joined_areas CONFIGURE_DEPENDS RELATIVE ${joined} ${joined}/*.cpp)
    list(TRANSFORM joined_areas REPLACE "/[^/]+$" "")
    list(REMOVE_DUPLICATES joined_areas)
endif()

# add_objects(FOLDER HEADER SOURCE...): an object library for the next make_library, with that precompiled header.
macro(add_objects folder header)
    string(REPLACE "/" "." target ${folder})
    add_library(${target} OBJECT ${ARGN})
    use_precompiled(${target} ${header})
    list(APPEND objects $<TARGET_OBJECTS:${target}>)
endmacro()

function(folder_sources folder)
    file(GLOB all CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
    set(tests ${all})
    set(benches ${all})
    list(FILTER tests INCLUDE REGEX "Test\\.cpp$")
    list(FILTER benches INCLUDE REGEX "Bench\\.cpp$")
    list(FILTER all EXCLUDE REGEX "(Test|Bench|/Main)\\.cpp$")
    set(sources ${all} PARENT_SCOPE)
    set(tests ${tests} PARENT_SCOPE)
    set(benches ${benches} PARENT_SCOPE)
endfunction()

# For a Folder.cmake: compiles the folder's .proto files of those names. The classes are made while configuring, so that
# no other folder has to wait for them, and are compiled without sanitizers, which would double their time.
macro(add_messages)
    set(generated ${CMAKE_BINARY_DIR}/generated/${folder})
    set(messages "")
    foreach(schema ${ARGN})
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
endmacro()

function(add_folders)
    foreach(top IN LISTS ARGN)
        file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${top}/*.cpp ${top}/Folder.cmake)
        foreach(file IN LISTS files)
            cmake_path(GET file PARENT_PATH folder)
            list(APPEND folders ${folder})
        endforeach()
    endforeach()
    list(REMOVE_DUPLICATES folders)
    # The one folder that knows GoogleTest belongs to the test programs.
    list(REMOVE_ITEM folders engine/testing)
    foreach(area IN LISTS joined_areas)
        string(REGEX MATCH "^[^/]+" top ${area})
        if(top IN_LIST ARGN)
            file(GLOB sources ${joined}/${area}/*.cpp)
            # The engine has names of its own for what its headers call otherwise.
            set(header Joined)
            if(top STREQUAL "engine")
                set(header Standard)
            endif()
            add_objects(${area} ${header} ${sources})
        endif()
    endforeach()
    foreach(folder IN LISTS folders)
        string(REPLACE "/" "." FOLDER_TARGET ${folder})
        set(FOLDER_PATH ${CMAKE_SOURCE_DIR}/${folder})
        folder_sources(${folder})
        if(sources AND NOT QUVELO_JOINED)
            set(header Standard)
            if(folder MATCHES "${with_messages}")
                set(header Messages)
            endif()
            add_objects(${folder} ${header} ${sources})
        endif()
        if(EXISTS ${FOLDER_PATH}/Folder.cmake)
            include(${FOLDER_PATH}/Folder.cmake)
        endif()
    endforeach()
    set(library_folders ${folders} PARENT_SCOPE)
    set(library_objects ${objects} PARENT_SCOPE)
endfunction()

# make_library(NAME [LIBRARY...]): what the last add_folders found, on top of those libraries.
function(make_library name)
    add_library(${name} SHARED ${library_objects})
    set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
    # Calls inside the library needn't be looked up at each start.
    target_link_options(${name} PRIVATE -Wl,-z,defs -Wl,-Bsymbolic-functions)
    # Whoever uses a message of the protocol calls protobuf itself: its classes are mostly inline.
    target_link_libraries(${name} PRIVATE ${ARGN} ${LIBRARIES_LINK_LIBRARIES} PUBLIC protobuf)
    if(NOT QUVELO_TESTS)
        add_benches(${name})
        return()
    endif()

    if(NOT TARGET engine.testing)
        folder_sources(engine/testing)
        add_library(engine.testing STATIC ${sources})
        use_precompiled(engine.testing Testing)
        list(APPEND library_folders engine/testing)
    endif()
    foreach(folder IN LISTS library_folders)
        folder_sources(${folder})
        if(tests)
            add_test_program(${folder} ${tests})
        endif()
    endforeach()
endfunction()

# Only tests that use the stand-in servers load them.
function(add_test_program folder)
    string(REPLACE "/" "." program "${folder}.test")
    add_executable(${program} ${ARGN})
    use_precompiled(${program} Testing)
    target_link_libraries(${program} PRIVATE engine.testing quvelo gtest gtest_main
                          -Wl,--as-needed quvelo-servers ${LIBRARIES_LINK_LIBRARIES})
    # The longest first: they have the most to do.
    set(length 0)
    set(tests ${ARGN})
    list(FILTER tests INCLUDE REGEX "Test\\.cpp$")
    foreach(source IN LISTS tests)
        file(SIZE ${source} size)
        math(EXPR length "${length} + ${size}")
    endforeach()
    # What is longer than its neighbours runs in parts, side by side: no entry should take more than a quarter of the run.
    math(EXPR parts "1 + ${length} / 18000")
    foreach(part RANGE 1 ${parts})
        set(name ${program})
        if(parts GREATER 1)
            set(name ${program}-${part})
        endif()
        math(EXPR index "${part} - 1")
        add_test(NAME ${name} COMMAND ${program} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
        # Whoever hangs is ended by TestWorld: a busy machine only takes longer.
        set_tests_properties(${name} PROPERTIES TIMEOUT 5400 COST ${length}
                             ENVIRONMENT "GTEST_TOTAL_SHARDS=${parts};GTEST_SHARD_INDEX=${index}")
    endforeach()
endfunction()

function(add_benches name)
    foreach(folder IN LISTS library_folders)
        folder_sources(${folder})
        if(benches)
            string(REPLACE "/" "." program "${folder}.bench")
            add_executable(${program} EXCLUDE_FROM_ALL ${benches})
            use_precompiled(${program} Standard)
            target_link_libraries(${program} PRIVATE ${name} benchmark benchmark_main ${LIBRARIES_LINK_LIBRARIES})
        endif()
    endforeach()
endfunction()

# A program on the library: the host and the tools. Its tests get all of its sources but Main.cpp.
function(add_program name folder)
    if(NOT EXISTS ${CMAKE_SOURCE_DIR}/${folder}/Main.cpp)
        return()
    endif()
    folder_sources(${folder})
    if(QUVELO_JOINED)
        file(GLOB sources ${joined}/${folder}/*.cpp)
    endif()
    add_executable(${name} ${folder}/Main.cpp ${sources})
    use_precompiled(${name} Standard)
    target_link_libraries(${name} PRIVATE quvelo)
    if(QUVELO_TESTS AND tests)
        add_test_program(${folder} ${sources} ${tests})
    endif()
    set(FOLDER_TARGET ${name})
    set(FOLDER_PATH ${CMAKE_SOURCE_DIR}/${folder})
    if(EXISTS ${FOLDER_PATH}/Folder.cmake)
        include(${FOLDER_PATH}/Folder.cmake)
    endif()
endfunction()
