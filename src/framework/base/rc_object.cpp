#include "framework/base/rc_object.h"

namespace quor {

template <class Count>
void RCObjectBase<Count>::deleteUnreferenced() const {
    // If somebody takes and releases the object during its deletion, it must not be deleted again.
    referenceCount = 1;
    auto* self = const_cast<RCObjectBase*>(this);
    self->beforeDelete();
    delete self;
}

template class RCObjectBase<std::atomic<int>>;
template class RCObjectBase<int>;

} // namespace quor
