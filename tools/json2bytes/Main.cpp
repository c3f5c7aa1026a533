#include <cstdio>
#include <cstring>

#include "config/Json2BytesCompiler.h"

using namespace Json2Bytes::Core;

/// json2bytes SOURCES OUTPUT [--bundle]: the binary form of all tables in SOURCES.
int main(int pCount, char** pArguments) {
    if (pCount < 3) {
        std::fputs("json2bytes SOURCES OUTPUT [--bundle]\n", stderr);
        return 2;
    }
    Json2BytesCompilerOptions options;
    options.BytesOutputRootDirectory = pArguments[2];
    options.BuildToBundle = pCount > 3 && std::strcmp(pArguments[3], "--bundle") == 0;
    int failed = 0;
    for (const CompilationResult& result : CompileAllJsonFiles(pArguments[1], options)) {
        if (result.Success)
            continue;
        std::fprintf(stderr, "%s: %s\n", result.JsonFilePath.c_str(), result.ErrorMessage.c_str());
        ++failed;
    }
    return failed > 0;
}
