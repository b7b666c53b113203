# A small recognition library with the names of the phone's, to test how ours is called.
if(QUVELO_TESTS)
    add_library(SmallLibrary MODULE ${FOLDER_PATH}/SmallLibrary.cc)
    # As foreign code is.
    target_compile_options(SmallLibrary PRIVATE -fno-sanitize=all)
    add_dependencies(${FOLDER_TARGET} SmallLibrary)
endif()
