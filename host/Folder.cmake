if(QUVELO_TESTS)
    # The whole start under the sanitizers, which also tell what is never freed.
    set(data ${CMAKE_BINARY_DIR}/start-up)
    add_test(NAME host.start-up WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
             COMMAND sh -c "rm -rf ${data} && exec $<TARGET_FILE:quvelo-host> --headless --log --data ${data} \
--script host/start-up.jsonl")
    set_tests_properties(host.start-up PROPERTIES TIMEOUT 1200)
    add_dependencies(host.test quvelo-host)
    add_custom_target(host.start-up DEPENDS quvelo-host)
endif()
