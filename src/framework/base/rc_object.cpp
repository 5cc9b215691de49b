#include "framework/base/rc_object.h"

namespace quor {

template <class Count>
void RCObjectBase<Count>::deleteUnreferenced() const {
    // Whoever takes and drops the object while it is being deleted must not delete it again.
    referenceCount = 1;
    auto* self = const_cast<RCObjectBase*>(this);
    self->beforeDelete();
    delete self;
}

template class RCObjectBase<std::atomic<int>>;
template class RCObjectBase<int>;

} // namespace quor
