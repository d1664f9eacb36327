# The practice game server. The library lets a test run one inside its own process.
pkg_check_modules(HTTPLIB REQUIRED IMPORTED_TARGET cpp-httplib)
file(GLOB_RECURSE sources CONFIGURE_DEPENDS server/*.cpp server/*.h)
list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
add_library(server_parts ${sources})
target_include_directories(server_parts PUBLIC ${PROJECT_SOURCE_DIR})
target_link_libraries(server_parts PUBLIC kelmor_config PRIVATE source_folder PkgConfig::HTTPLIB PkgConfig::GLOOX)
kelmor_outside_headers(server_parts)
# Linked whole, because no code refers to a feature's handlers by name.
add_library(kelmor_server INTERFACE)
target_link_libraries(kelmor_server INTERFACE $<LINK_LIBRARY:WHOLE_ARCHIVE,server_parts>)
# The program in which the server carries out fights without a client. A process can only hold one battle, and in a test the
# game has it.
add_executable(practice_fighter tools/fighter/main.cpp)
target_link_libraries(practice_fighter PRIVATE kelmor_app source_folder)
kelmor_outside_headers(practice_fighter)
kelmor_whole_layers(practice_fighter)

add_executable(practice_server server/main.cpp)
target_link_libraries(practice_server PRIVATE kelmor_server)
add_dependencies(practice_server practice_fighter)
cmake_language(DEFER CALL add_dependencies test_server practice_server) # the tests kill one
cmake_language(DEFER CALL add_dependencies test_modes practice_fighter)
cmake_language(DEFER CALL add_dependencies test_chat practice_fighter)
cmake_language(DEFER CALL add_dependencies test_evening practice_fighter)
cmake_language(DEFER CALL add_dependencies bench_arena practice_fighter)
