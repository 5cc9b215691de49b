#include "widgets/windows/typed_text.h"

#include <wx/toplevel.h>

#include "widgets/windows/typing_pause.h"

namespace qwx {

namespace {

unsigned refusals = 0;
unsigned kept = 0;

/// Returns the focused control's unfinished text, or null. The focus may be in a part of the control, such as
/// its open list.
TypedText* unfinishedText() {
    wxWindow* focus = wxWindow::FindFocus();
    TypedText* text = nullptr;
    for (; focus && !text && !dynamic_cast<wxTopLevelWindow*>(focus); focus = focus->GetParent())
        text = dynamic_cast<TypedText*>(focus);
    return text && text->isUnfinished() ? text : nullptr;
}

void finishText() {
    if (TypedText* const text = unfinishedText()) text->finish();
    ++kept;
}

} // namespace

bool isTyping() {
    return unfinishedText() != nullptr;
}

bool finishTyping() {
    const TypingPause pause(true);
    return isAccepted(&finishText);
}

bool endTyping() {
    const TypingPause end(false);
    return isAccepted(&finishText);
}

bool takeBackTyping() {
    TypedText* const text = unfinishedText();
    if (text) text->takeBack();
    return text != nullptr;
}

unsigned keptTypings() {
    return kept;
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
