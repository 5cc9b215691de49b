#include "widgets/windows/typed_text.h"

#include <wx/window.h>

#include "framework/base/value_scope.h"
#include "widgets/windows/typing_goes_on.h"

namespace qwx {

namespace {

unsigned refusals = 0;
bool isFinishing = false;

TypedText* unfinishedText() {
    auto* const text = dynamic_cast<TypedText*>(wxWindow::FindFocus());
    return text && text->isUnfinished() ? text : nullptr;
}

} // namespace

bool isTyping() {
    return unfinishedText() != nullptr;
}

bool finishTyping() {
    const quor::ValueScope whileCommitting(isFinishing, true);
    return isAccepted([] {
        if (TypedText* const text = unfinishedText()) text->finish();
    });
}

bool doesTypingGoOn() {
    return isFinishing;
}

bool takeBackTyping() {
    TypedText* const text = unfinishedText();
    if (text) text->takeBack();
    return text != nullptr;
}

bool isAccepted(const std::function<void()>& commit) {
    const unsigned before = refusals;
    commit();
    return refusals == before;
}

void noteRefusal() {
    ++refusals;
}

} // namespace qwx
