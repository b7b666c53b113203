# Only this folder sees the headers of V8.
target_compile_options(${FOLDER_TARGET} PRIVATE -isystem ${V8}/include/node)

# V8's classes have no type information, nor may what derives from them.
add_library(${FOLDER_TARGET}.buffers OBJECT ${FOLDER_PATH}/ScriptBuffers.cc)
target_compile_options(${FOLDER_TARGET}.buffers PRIVATE -isystem ${V8}/include/node -fno-rtti)
list(APPEND objects $<TARGET_OBJECTS:${FOLDER_TARGET}.buffers>)
