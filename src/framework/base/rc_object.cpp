#include "framework/base/rc_object.h"

namespace quor {

template <class Count>
void RCObjectBase<Count>::deleteUnreferenced() const {
    // A pointer that is created during the deletion must not delete the object again.
    referenceCount = 1;
    auto* self = const_cast<RCObjectBase*>(this);
    self->beforeDelete();
    delete self;
}

template class RCObjectBase<std::atomic<int>>;
template class RCObjectBase<int>;

} // namespace quor
