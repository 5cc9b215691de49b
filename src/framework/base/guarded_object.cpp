#include "framework/base/guarded_object.h"

#include <memory>

namespace quor {

namespace {

constexpr std::uint32_t mostHolders = 0x7fffffff;

} // namespace

GuardedObject::~GuardedObject() {
    auto* word = sharedGuardWord.load(std::memory_order_acquire);
    if (!word) return;
    const std::uint32_t before = word->fetch_and(~aliveBit, std::memory_order_acq_rel);
    if (before == aliveBit) delete word;
}

GuardedObject::GuardWord* GuardedObject::guardWord() const {
    auto* installed = sharedGuardWord.load(std::memory_order_acquire);
    if (installed) return installed;
    auto word = std::make_unique<GuardWord>(aliveBit);
    // If another thread was first, both use its word.
    if (sharedGuardWord.compare_exchange_strong(installed, word.get(), std::memory_order_acq_rel)) {
        return word.release();
    }
    return installed;
}

Guard::Guard(const GuardedObject* object) : word(object ? object->guardWord() : nullptr) {
    add();
}

void Guard::add() const {
    if (!word) return;
    auto count = word->load(std::memory_order_relaxed);
    do {
        if ((count & mostHolders) == mostHolders) throw EBadGuardedPtr();
    } while (!word->compare_exchange_weak(count, count + 1, std::memory_order_relaxed));
}

void Guard::release() noexcept {
    const bool wasLastOfDeadObject = word->fetch_sub(1, std::memory_order_acq_rel) == 1;
    if (wasLastOfDeadObject) delete word;
}

void RefCountedGuardedObject::dropStrongReference() const noexcept {
    if (--strongCount != 0) return;
    // A pointer that is created during the deletion must not delete the object again.
    strongCount = 1;
    delete this;
}

} // namespace quor
