# Only this folder sees the headers of V8.
target_compile_options(${FOLDER_TARGET} PRIVATE -isystem ${V8}/include/node)

# V8's classes have no type information, nor may what derives from them.
add_library(${FOLDER_TARGET}.memory OBJECT ${FOLDER_PATH}/ScriptMemory.cc)
target_compile_options(${FOLDER_TARGET}.memory PRIVATE -isystem ${V8}/include/node -fno-rtti)
list(APPEND objects $<TARGET_OBJECTS:${FOLDER_TARGET}.memory>)
