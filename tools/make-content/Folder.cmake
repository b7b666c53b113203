# The generator works for minutes when it isn't optimized, so it always is.
get_directory_property(options COMPILE_OPTIONS)
set(options "${options};-O2")
if(QUVELO_TESTS)
    # It would take minutes under the sanitizers.
    set(options "${options};-fsanitize-ignorelist=${FOLDER_PATH}/unchecked.txt")
endif()
set_target_properties(${FOLDER_TARGET} PROPERTIES COMPILE_OPTIONS "${options}")

target_link_libraries(${FOLDER_TARGET} PRIVATE z meshoptimizer)

set(content ${CMAKE_SOURCE_DIR}/content)
set(generator ${FOLDER_TARGET})
set(sources ${FOLDER_PATH})
set(made_parts "")

# make_part(PART MADE COMMENT FILE...): one part of the content. It is made anew when one of these files of the generator
# changes, by their names without endings, not whenever the library does; and once for all builds.
function(make_part part made comment)
    set(inputs ${EXTRA_INPUTS} ${CMAKE_SOURCE_DIR}/engine/graphics/MeshFile.cpp
        ${CMAKE_SOURCE_DIR}/engine/animation/ClipFile.cpp)
    foreach(name IN LISTS ARGN)
        file(GLOB files CONFIGURE_DEPENDS ${sources}/${name}.h ${sources}/${name}.cpp)
        if(NOT files)
            message(FATAL_ERROR "make-content has no ${name}")
        endif()
        list(APPEND inputs ${files})
    endforeach()
    add_custom_command(
        OUTPUT ${content}/${made}
        COMMAND bash ${CMAKE_SOURCE_DIR}/tools/build/once.sh ${content}/${made} ${inputs} --
                $<TARGET_FILE:${generator}> ${content} ${part}
        DEPENDS ${inputs}
        COMMENT "${comment}"
        VERBATIM)
    set(made_parts ${made_parts} ${content}/${made} PARENT_SCOPE)
endfunction()

set(EXTRA_INPUTS ${CMAKE_SOURCE_DIR}/module/QUVELO/body/QuveloBlendShapes.cpp
    ${CMAKE_SOURCE_DIR}/module/QUVELO/description/QuveloExtraValue.cpp)
make_part(figure figures/figure.template "Making the figure and what it wears"
    Accessories ActivityMotions Body Bottoms Cloth Clothes Coarser Content Crowd Dresses Face FaceHandles Field Figure
    Glasses
    Hair Jackets MakeUp Motions Paint Pose Room ShapeFile Shapes Shoes Skeleton Surface Tailor Tops Wearable
    WorldMotions)

# The playground is made of its corners, which come and go more often.
file(GLOB corners CONFIGURE_DEPENDS ${content}/maps/playground/*.template)
list(TRANSFORM corners REPLACE ".*/" "")
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/playground.txt CONTENT "${corners}")
set(EXTRA_INPUTS ${CMAKE_BINARY_DIR}/playground.txt)
make_part(playground maps/playground.scene "Making the maps"
    Park Playground Clips JumpMaps ClassRoom Cinema MapParts RescueMap Sounds Surface Playthings SkiHill)
set(EXTRA_INPUTS "")

make_part(icons icons/menu.png "Making all small pictures and things"
    Drawing Icons ItemPictures Effects Field Poses Pose Motions AvatarStickers Things)
make_part(vehicles vehicles/VehicleMotions.data "Building vehicles"
    Vehicles Animals Clips Pieces Surface Field)
make_part(party PartyGame/Wall.mesh "Making what the party's games share"
    Party PartyModels PartyClips PartySounds Voices Pieces Surface Field Pose)
make_part(fishing Fishing/Float.mesh "Making rods and fish"
    Fishing Clips MapParts Drawing Pieces Surface Voices)
make_part(contests Game/count.wav "Making what contests need"
    Duel Range Clips Drawing Voices)
make_part(booths booths/Cove.mesh "Building booths"
    Booths Pose Motions Skeleton)
make_part(looks streaming/arcamera/LUT_DEFAULT.png "Mixing colours"
    Looks)
make_part(music streaming/music/BGM_SUNNY.png "Writing songs"
    Music Voices Drawing Field)
make_part(stickers editor/stickers/HEART.png "Cutting stickers"
    Stickers Drawing Field)
make_part(zombies minigame/Prefab/MAP_1.template "Building where zombies run"
    ZombieMap ZombieMotions ZombieThings ZombiePictures Drawing MapParts Motions Park Pieces Pose Surface Field Voices)

add_custom_target(content ALL DEPENDS ${made_parts})
# The generator runs with the library: both must be new.
add_dependencies(content ${FOLDER_TARGET} quvelo)
add_dependencies(quvelo-host content)
if(QUVELO_TESTS)
    add_dependencies(engine.testing content)
endif()
