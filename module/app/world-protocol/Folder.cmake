add_messages(common qw)
use_precompiled(${FOLDER_TARGET} Messages)
