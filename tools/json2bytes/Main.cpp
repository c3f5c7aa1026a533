/*
 * Command line for the compiler that turns JSON tables into their binary form, and for the way
 * back from a backup. main tells the two apart by the first word; Compile turns the options into a
 * struct, runs the compiler over the whole folder and prints what failed.
 */
#include "config/Json2BytesCompiler.h"

#include <cstdio>
#include <string_view>
#include <vector>

using namespace Json2Bytes::Core;

namespace {

constexpr const char* Help =
    "json2bytes SOURCES OUTPUT [OPTION...]   the binary form of all tables in SOURCES\n"
    "    --bundle           in one file\n"
    "    --sparse           without a word about columns that rows leave out\n"
    "    --keep-existing    but for those that have one\n"
    "    --backup FOLDER    moves compiled sources there\n"
    "    --delete-sources   deletes them\n"
    "json2bytes --restore FOLDER SOURCES      moves sources back that went to a backup, and deletes the binary forms\n";

// Needs SOURCES and OUTPUT as the first two arguments, which main has checked.
int Compile(const std::vector<std::string_view>& pArguments) {
    Json2BytesCompilerOptions options;
    options.BytesOutputRootDirectory = pArguments[1];
    for (size_t i = 2; i < pArguments.size(); ++i) {
        // Each option can only switch its flag one way, so order and repetition don't matter.
        // Unknown words are passed over.
        options.BuildToBundle |= pArguments[i] == "--bundle";
        options.IsSparse |= pArguments[i] == "--sparse";
        options.OverwriteExistingBytesFile &= pArguments[i] != "--keep-existing";
        options.DeleteSourceJsonOnSuccess |= pArguments[i] == "--delete-sources";
        if (pArguments[i] == "--backup" && i + 1 < pArguments.size())
            options.SourceJsonBackupRootDirectory = pArguments[++i];
    }
    int failed = 0;
    for (const CompilationResult& result : CompileAllJsonFiles(pArguments[0], options)) {
        if (result.Success)
            continue;
        std::fprintf(stderr, "%s: %s\n", result.JsonFilePath.c_str(), result.ErrorMessage.c_str());
        ++failed;
    }
    // 1 however many have failed, since a count could wrap around to 0 as an exit code.
    return failed > 0;
}

}  // namespace

int main(int pCount, char** pArguments) try {
    const std::vector<std::string_view> arguments(pArguments + 1, pArguments + pCount);
    if (arguments.size() == 3 && arguments[0] == "--restore") {
        RestoreBackupJsonFiles(arguments[1], arguments[2]);
        return 0;
    }
    if (arguments.size() >= 2)
        return Compile(arguments);
    std::fputs(Help, stderr);
    return 2;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
