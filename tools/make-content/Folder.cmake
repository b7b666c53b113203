# Its parts have folders of their own.
set(parts ${FOLDER_PATH})
if(QUVELO_JOINED)
    set(parts ${joined}/tools/make-content)
endif()
file(GLOB part_sources CONFIGURE_DEPENDS ${parts}/*/*.cpp)
target_sources(${FOLDER_TARGET} PRIVATE ${part_sources})

# The generator works for minutes when it isn't optimized, so it always is.
get_directory_property(options COMPILE_OPTIONS)
set(options "${options};-O2")
if(QUVELO_TESTS)
    # It would take minutes under the sanitizers. Relative, or each checkout would compile anew.
    set(options "${options};-fsanitize-ignorelist=../../tools/make-content/unchecked.txt")
endif()
set_target_properties(${FOLDER_TARGET} PROPERTIES COMPILE_OPTIONS "${options}")

target_link_libraries(${FOLDER_TARGET} PRIVATE z meshoptimizer)

# Both are the same for all builds: the content, and what each part is made of.
set(content ${CMAKE_SOURCE_DIR}/build/content)
set(made_of ${CMAKE_SOURCE_DIR}/build/made-of)
set(generator ${FOLDER_TARGET})
set(sources ${FOLDER_PATH})
set(made_parts "")
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${FOLDER_PATH}/Main.cpp)
file(READ ${FOLDER_PATH}/Main.cpp main)

# make_part(PART MADE COMMENT INPUT...): one part of the content. Its folder makes it, with what that includes of `common/`
# and of the module: when one of these changes, or a further input, it is made anew; and once for all builds.
function(make_part part made comment)
    set(inputs ${ARGN} ${CMAKE_SOURCE_DIR}/engine/graphics/MeshFile.cpp ${CMAKE_SOURCE_DIR}/engine/animation/ClipFile.cpp)
    file(GLOB files CONFIGURE_DEPENDS ${sources}/${part}/*.h ${sources}/${part}/*.cpp)
    while(files)
        list(POP_FRONT files file)
        list(APPEND inputs ${file})
        if(NOT file MATCHES "^${sources}/")
            continue()
        endif()
        set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${file})
        file(STRINGS ${file} includes REGEX "^#include \"(tools|module)/")
        foreach(include IN LISTS includes)
            string(REGEX REPLACE ".*\"(.*)\\.h\"" "${CMAKE_SOURCE_DIR}/\\1" stem ${include})
            foreach(used IN ITEMS ${stem}.h ${stem}.cpp)
                if(EXISTS ${used} AND NOT used IN_LIST files AND NOT used IN_LIST inputs)
                    list(APPEND files ${used})
                endif()
            endforeach()
        endforeach()
    endwhile()
    # Else nothing would be newer when a maker is gone.
    string(REGEX MATCH "{\"${part}\",[^}]*}" makers "${main}")
    file(CONFIGURE OUTPUT ${made_of}/${part} CONTENT "${makers}\n${inputs}\n" @ONLY)
    list(APPEND inputs ${made_of}/${part})
    add_custom_command(
        OUTPUT ${content}/${made}
        COMMAND bash ${CMAKE_SOURCE_DIR}/tools/build/once.sh ${content}/${made} ${inputs} --
                $<TARGET_FILE:${generator}> ${content} ${part}
        DEPENDS ${inputs}
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
        COMMENT "${comment}"
        VERBATIM)
    set(made_parts ${made_parts} ${content}/${made} PARENT_SCOPE)
endfunction()

# The playground is made of its corners, which come and go more often.
file(GLOB corners CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/maps/playground/*.template)
file(CONFIGURE OUTPUT ${made_of}/corners CONTENT "${corners}\n" @ONLY)

make_part(figure figures/figure.template "Making the figure and what it wears")
make_part(playground maps/playground.scene "Making the maps" ${made_of}/corners)
make_part(icons icons/menu.png "Making all small pictures and things")
make_part(vehicles vehicles/VehicleMotions.data "Building vehicles")
make_part(party PartyGame/Wall.mesh "Making what the party's games share")
make_part(fishing Fishing/Float.mesh "Making rods and fish")
make_part(contests Game/count.wav "Making what contests need")
make_part(booths booths/Cove.mesh "Building booths")
make_part(looks streaming/arcamera/LUT_DEFAULT.png "Mixing colours")
make_part(music streaming/music/BGM_SUNNY.png "Writing songs")
make_part(stickers editor/stickers/HEART.png "Cutting stickers")
make_part(zombies minigame/Prefab/MAP_1.template "Building where zombies run")

add_custom_target(content ALL DEPENDS ${made_parts})
# The generator runs with the library: both must be new.
add_dependencies(content ${FOLDER_TARGET} quvelo)
add_dependencies(quvelo-host content)
if(QUVELO_TESTS)
    add_dependencies(engine.testing content)
endif()
