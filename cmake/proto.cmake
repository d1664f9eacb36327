# kelmor_proto: the records that protogen makes from the schema, and their one reader and writer.
file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tools/protogen/*.cpp)
add_executable(protogen ${sources})
target_link_libraries(protogen PRIVATE protobuf::libprotoc protobuf::libprotobuf fmt::fmt)

file(GLOB schema CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/proto/*.proto)
list(FILTER schema EXCLUDE REGEX "/options\\.proto$")
set(records ${PROJECT_BINARY_DIR}/records)          # the include path: "proto/NAME.pb.h"
set(fresh ${PROJECT_BINARY_DIR}/records_fresh)      # unchanged files aren't copied, so files that include them aren't rebuilt
set(made types.pb.cc)
foreach(file ${schema})
    get_filename_component(name ${file} NAME_WE)
    list(APPEND made ${name}.pb.h ${name}.pb.cc)
endforeach()
list(TRANSFORM made PREPEND ${fresh}/ OUTPUT_VARIABLE madeFresh)
list(TRANSFORM made PREPEND ${records}/proto/ OUTPUT_VARIABLE made)
file(MAKE_DIRECTORY ${records}/proto ${fresh})
add_custom_command(OUTPUT ${made}
    COMMAND protobuf::protoc --plugin=protoc-gen-records=$<TARGET_FILE:protogen> --records_out=${fresh}
            -I${PROJECT_SOURCE_DIR}/proto ${schema}
    COMMAND ${CMAKE_COMMAND} -E copy_if_different ${madeFresh} ${records}/proto
    DEPENDS protogen ${schema} ${PROJECT_SOURCE_DIR}/proto/options.proto
    COMMENT "Making the records" VERBATIM)

kelmor_layer(kelmor_proto FOLDERS proto LINKS kelmor_engine)
target_sources(kelmor_proto PRIVATE ${made})
target_include_directories(kelmor_proto PUBLIC ${records})
target_compile_options(kelmor_proto PRIVATE -Wno-invalid-offsetof)   # works for every record that clang lays out

if(KELMOR_SANITIZE)
    # Compiles the reader once more: the fuzzer must see which way it takes.
    file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/proto/*.cpp)
    add_executable(fuzz_records EXCLUDE_FROM_ALL ${sources} ${made} ${PROJECT_SOURCE_DIR}/tools/fuzz/records.cpp
        ${PROJECT_SOURCE_DIR}/tests/support/HostileRecord.cpp)
    target_include_directories(fuzz_records PRIVATE ${records} ${PROJECT_SOURCE_DIR}/src ${PROJECT_SOURCE_DIR}/tests)
    target_compile_options(fuzz_records PRIVATE -fsanitize=fuzzer -Wno-invalid-offsetof)
    target_link_options(fuzz_records PRIVATE -fsanitize=fuzzer)
    target_link_libraries(fuzz_records PRIVATE kelmor_engine)
endif()

# What protoc itself makes of the same schema, in a namespace of its own: only for benches/proto.cpp to compare with.
set(official ${PROJECT_BINARY_DIR}/official_schema)
set(made)
set(files)
foreach(file ${schema} ${PROJECT_SOURCE_DIR}/proto/options.proto)
    get_filename_component(name ${file} NAME_WE)
    add_custom_command(OUTPUT ${official}/official/${name}.proto
        COMMAND sed "s/^package .*/package official;/; s/^import \"\\([a-z_]*[.]proto\\)/import \"official\\/\\1/"
                ${file} > ${official}/official/${name}.proto
        DEPENDS ${file} VERBATIM)
    list(APPEND files ${official}/official/${name}.proto)
    list(APPEND made ${official}/official/${name}.pb.cc)
endforeach()
file(MAKE_DIRECTORY ${official}/official)
add_custom_command(OUTPUT ${made}
    COMMAND protobuf::protoc --cpp_out=${official} -I${official} ${files}
    DEPENDS ${files} VERBATIM)
add_library(bench_proto_parts STATIC EXCLUDE_FROM_ALL ${made})
target_include_directories(bench_proto_parts SYSTEM PUBLIC ${official})
target_compile_options(bench_proto_parts PRIVATE -w)
target_link_libraries(bench_proto_parts PUBLIC protobuf::libprotobuf)
