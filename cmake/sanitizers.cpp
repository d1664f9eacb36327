// What the sanitizers ask each program that is built with them.
extern "C" {

const char* __asan_default_options() { return "external_symbolizer_path=/usr/lib/llvm-19/bin/llvm-symbolizer"; }
const char* __ubsan_default_options() { return "print_stacktrace=1"; }

// Its caches live as long as the process, but not all of them stay reachable.
const char* __lsan_default_suppressions() { return "leak:libfontconfig\n"; }
}
