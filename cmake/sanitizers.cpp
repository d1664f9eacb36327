// Options that the sanitizers read from each program built with them.
extern "C" {

const char* __asan_default_options() { return "external_symbolizer_path=/usr/lib/llvm-19/bin/llvm-symbolizer"; }
const char* __ubsan_default_options() { return "print_stacktrace=1"; }

// Fontconfig keeps its caches until the process ends, but not all of them remain reachable.
const char* __lsan_default_suppressions() { return "leak:libfontconfig\n"; }
}
