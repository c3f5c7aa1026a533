#include "ui/Bindings.h"

#include "ui/layout/SafeAreaRect.h"

namespace Tolvar {

void BindUi() {
    Engine::RegisterComponent<SafeAreaRect>("SafeAreaRect");
}

}  // namespace Tolvar
