use_precompiled(${FOLDER_TARGET} Messages)
