#pragma once

#include <functional>
#include <string>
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
    using Operation = std::pair<const char*, std::function<void(const std::string& pArgument)>>;
    virtual std::vector<Operation> Operations() = 0;

protected:
    ~DeveloperTool() = default;
};

}  // namespace ZelFramework
