# The generator works for minutes when it isn't optimized, so it always is.
get_directory_property(options COMPILE_OPTIONS)
set(options "${options};-O2")
if(QUVELO_TESTS)
    # It would take minutes under the sanitizers.
    set(options "${options};-fsanitize-ignorelist=${FOLDER_PATH}/unchecked.txt")
endif()
set_target_properties(${FOLDER_TARGET} PROPERTIES COMPILE_OPTIONS "${options}")

target_link_libraries(${FOLDER_TARGET} PRIVATE z meshoptimizer)

# Made anew when something changes that the result depends on, not whenever the library does, and once for all builds.
set(content ${CMAKE_SOURCE_DIR}/content)
set(once bash ${CMAKE_SOURCE_DIR}/tools/build/once.sh)

file(GLOB inputs CONFIGURE_DEPENDS ${FOLDER_PATH}/*)
list(FILTER inputs EXCLUDE REGEX "/(Park|Playground|Party|PartyModels|PartyClips|PartySounds|Pieces|Voices|Fishing|JumpMaps|MapParts|RescueMap|Animals|ClassRoom|Cinema|Sounds|Drawing|Icons|ItemPictures|Things|Effects|Poses|Vehicles|Playthings|SkiHill|Main|Folder|Clips|Duel|Range)[.]")
list(APPEND inputs ${CMAKE_SOURCE_DIR}/engine/graphics/MeshFile.cpp
     ${CMAKE_SOURCE_DIR}/engine/animation/ClipFile.cpp
     ${CMAKE_SOURCE_DIR}/module/QUVELO/body/QuveloBlendShapes.cpp
     ${CMAKE_SOURCE_DIR}/module/QUVELO/description/QuveloExtraValue.cpp)
set(made ${content}/figures/figure.template)
add_custom_command(
    OUTPUT ${made}
    COMMAND ${once} ${made} ${inputs} -- $<TARGET_FILE:${FOLDER_TARGET}> ${content}
    DEPENDS ${inputs}
    COMMENT "Making the content"
    VERBATIM)

# The playground is made of its corners, which come and go more often.
file(GLOB corners CONFIGURE_DEPENDS ${content}/maps/playground/*.template)
set(playground ${content}/maps/playground.scene)
set(names ${corners})
list(TRANSFORM names REPLACE ".*/" "")
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/playground.txt CONTENT "${names}")
set(inputs ${FOLDER_PATH}/Park.cpp ${FOLDER_PATH}/Park.h ${FOLDER_PATH}/Playground.cpp ${FOLDER_PATH}/JumpMaps.cpp ${FOLDER_PATH}/ClassRoom.cpp
    ${FOLDER_PATH}/Cinema.cpp ${FOLDER_PATH}/MapParts.cpp ${FOLDER_PATH}/RescueMap.cpp ${FOLDER_PATH}/Sounds.cpp ${FOLDER_PATH}/Surface.cpp
    ${FOLDER_PATH}/Playthings.cpp ${FOLDER_PATH}/SkiHill.cpp
    ${CMAKE_SOURCE_DIR}/engine/graphics/MeshFile.cpp)
add_custom_command(
    OUTPUT ${playground}
    COMMAND ${once} ${playground} ${content}/maps/playground ${inputs} --
            $<TARGET_FILE:${FOLDER_TARGET}> ${content} playground
    DEPENDS ${CMAKE_BINARY_DIR}/playground.txt ${inputs}
    COMMENT "Making the maps"
    VERBATIM)

set(icons ${content}/icons/menu.png)
set(inputs Drawing.h Drawing.cpp Icons.cpp ItemPictures.cpp Effects.cpp Field.h Poses.cpp Pose.cpp Motions.cpp Things.cpp)
list(TRANSFORM inputs PREPEND ${FOLDER_PATH}/)
add_custom_command(
    OUTPUT ${icons}
    COMMAND ${once} ${icons} ${inputs} -- $<TARGET_FILE:${FOLDER_TARGET}> ${content} icons
    DEPENDS ${inputs}
    COMMENT "Making all small pictures and things"
    VERBATIM)

set(vehicles ${content}/vehicles/VehicleMotions.data)
set(inputs ${FOLDER_PATH}/Vehicles.cpp ${FOLDER_PATH}/Animals.cpp ${FOLDER_PATH}/Pieces.cpp ${FOLDER_PATH}/Pieces.h
    ${FOLDER_PATH}/Surface.cpp ${FOLDER_PATH}/Field.h)
add_custom_command(
    OUTPUT ${vehicles}
    COMMAND ${once} ${vehicles} ${inputs} -- $<TARGET_FILE:${FOLDER_TARGET}> ${content} vehicles
    DEPENDS ${inputs}
    COMMENT "Building vehicles"
    VERBATIM)

set(party ${content}/PartyGame/Wall.mesh)
set(inputs ${FOLDER_PATH}/Party.cpp ${FOLDER_PATH}/PartyModels.cpp ${FOLDER_PATH}/PartyClips.cpp ${FOLDER_PATH}/PartySounds.cpp ${FOLDER_PATH}/Voices.cpp
    ${FOLDER_PATH}/Pieces.cpp ${FOLDER_PATH}/Pieces.h ${FOLDER_PATH}/Surface.cpp ${FOLDER_PATH}/Field.h ${FOLDER_PATH}/Pose.cpp)
add_custom_command(
    OUTPUT ${party}
    COMMAND ${once} ${party} ${inputs} -- $<TARGET_FILE:${FOLDER_TARGET}> ${content} party
    DEPENDS ${inputs}
    COMMENT "Making what the party's games share"
    VERBATIM)

set(fishing ${content}/Fishing/Float.mesh)
set(inputs Fishing.cpp MapParts.cpp Drawing.h Pieces.cpp Pieces.h Surface.cpp Voices.cpp)
list(TRANSFORM inputs PREPEND ${FOLDER_PATH}/)
add_custom_command(
    OUTPUT ${fishing}
    COMMAND ${once} ${fishing} ${inputs} -- $<TARGET_FILE:${FOLDER_TARGET}> ${content} fishing
    DEPENDS ${inputs}
    COMMENT "Making rods and fish"
    VERBATIM)

set(contests ${content}/Game/count.wav)
set(inputs Duel.cpp Range.cpp Clips.cpp Drawing.h Drawing.cpp Voices.cpp)
list(TRANSFORM inputs PREPEND ${FOLDER_PATH}/)
add_custom_command(
    OUTPUT ${contests}
    COMMAND ${once} ${contests} ${inputs} -- $<TARGET_FILE:${FOLDER_TARGET}> ${content} contests
    DEPENDS ${inputs}
    COMMENT "Making what contests need"
    VERBATIM)

add_custom_target(content ALL DEPENDS ${made} ${playground} ${icons} ${vehicles} ${party} ${fishing} ${contests})
# The generator runs with the library: both must be new.
add_dependencies(content ${FOLDER_TARGET} quvelo)
add_dependencies(quvelo-host content)
if(QUVELO_TESTS)
    add_dependencies(engine.testing content)
endif()
