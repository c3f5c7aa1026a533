#pragma once

#include <functional>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

namespace ZelFramework {

/// A component that developers start by hand. What they can have it do is called by name, with a text as its argument:
///
///     Tool CurvePathEditor TestCurveData 10000
///
/// The object that it belongs to is described in assets/templates/tools/CurvePathEditor.json.
class DeveloperTool {
public:
    /// Something that the tool can do. Its function takes the command's argument, or nothing.
    struct Operation {
        template <class Action>
        Operation(const char* pName, Action pRun) : Name(pName) {
            if constexpr (std::is_invocable_v<Action>) {
                Run = [run = std::move(pRun)](const std::string&) { run(); };
            } else {
                Run = std::move(pRun);
            }
        }
        const char* Name;
        std::function<void(const std::string& pArgument)> Run;
    };
    virtual std::vector<Operation> Operations() = 0;

protected:
    ~DeveloperTool() = default;
};

}  // namespace ZelFramework
