if(TARGET tools.visit-room.test)
    # It starts the program.
    add_dependencies(tools.visit-room.test visit-room)
endif()
