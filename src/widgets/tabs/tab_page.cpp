/*
 * Passes a page to its listeners, where a guard keeps `PageSignal` from going on to `window` if a
 * slot has destroyed it.
 */
#include "widgets/tabs/tab_page.h"

namespace qwx {

void PageSignal::emit(const TabPage& subject) const {
    const quor::Guard self(this);
    page.emit(subject);
    if (self.isAlive()) window.emit(subject.window());
}

bool PageRequest::emit(const TabPage& subject) const {
    if (page.isHeard()) {
        page.emit(subject);
    } else if (window.isHeard()) {
        window.emit(subject.window());
    } else {
        return false;
    }
    return true;
}

} // namespace qwx
