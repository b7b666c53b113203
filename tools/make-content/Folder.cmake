# The generator works for minutes when it isn't optimized, so it always is.
get_directory_property(options COMPILE_OPTIONS)
set_target_properties(${FOLDER_TARGET} PROPERTIES COMPILE_OPTIONS "${options};-O2")

target_link_libraries(${FOLDER_TARGET} PRIVATE z)

# Made anew when something changes that the result depends on, not whenever the library does.
file(GLOB inputs CONFIGURE_DEPENDS ${FOLDER_PATH}/*)
set(made ${CMAKE_SOURCE_DIR}/content/figures/figure.template)
add_custom_command(
    OUTPUT ${made}
    COMMAND ${FOLDER_TARGET} ${CMAKE_SOURCE_DIR}/content
    DEPENDS ${inputs} ${CMAKE_SOURCE_DIR}/engine/graphics/MeshFile.cpp
            ${CMAKE_SOURCE_DIR}/engine/animation/ClipFile.cpp
            ${CMAKE_SOURCE_DIR}/module/QUVELO/body/QuveloBlendShapes.cpp
            ${CMAKE_SOURCE_DIR}/module/QUVELO/description/QuveloExtraValue.cpp
    COMMENT "Making the content"
    VERBATIM)
add_custom_target(content ALL DEPENDS ${made})
if(QUVELO_TESTS)
    add_dependencies(engine.testing content)
endif()
