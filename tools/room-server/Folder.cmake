# The service is the host's, which has one of its own.
target_sources(${FOLDER_TARGET} PRIVATE ${CMAKE_SOURCE_DIR}/host/Service.cpp)
