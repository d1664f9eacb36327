# The one precompiled header: what cmake/outside.h includes. ccache can't read it, so it gets a checksum beside it: of the headers'
# text and the compiler's options, without this clone's paths.
target_include_directories(kelmor_engine PRIVATE cmake)
target_precompile_headers(kelmor_engine PRIVATE <outside.h>)    # not by its path: that would tell the clones apart
if(NOT CMAKE_DISABLE_PRECOMPILE_HEADERS)
    separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS}")
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} -std=c++20 ${flags} -E -P -x c++ ${PROJECT_SOURCE_DIR}/cmake/outside.h
        OUTPUT_VARIABLE text COMMAND_ERROR_IS_FATAL ANY)
    get_directory_property(options COMPILE_OPTIONS)
    string(SHA256 sum "${CMAKE_CXX_COMPILER_VERSION} ${CMAKE_CXX_FLAGS} ${options} ${text}")
    file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/CMakeFiles/kelmor_engine.dir/cmake_pch.hxx.pch.sum CONTENT "${sum}")
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS cmake/outside.h)
    if(EXISTS /var/lib/dpkg/status)    # changes when a package with such headers does
        set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS /var/lib/dpkg/status)
    endif()
endif()
