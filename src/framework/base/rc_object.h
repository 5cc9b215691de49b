#pragma once

#include <atomic>
#include <compare>
#include <concepts>
#include <cstddef>
#include <functional>
#include <utility>

namespace quor {

template <class Type>
class RCPtr;

/// The common part of RCObject and LocalRCObject. It counts the RCPtr that hold the object.
template <class Count>
class RCObjectBase {
  public:
    RCObjectBase() = default;
    /// A copy has a count of its own.
    RCObjectBase(const RCObjectBase&) noexcept {}
    RCObjectBase& operator=(const RCObjectBase&) noexcept { return *this; }
    virtual ~RCObjectBase() = default;

  protected:
    /// Called just before the destructor, while the object is still whole.
    virtual void beforeDelete() {}

  private:
    template <class Type>
    friend class RCPtr;

    void addReference() const { ++referenceCount; }
    void dropReference() const {
        if (--referenceCount == 0) deleteUnreferenced();
    }
    void deleteUnreferenced() const;

    mutable Count referenceCount{0};
};

extern template class RCObjectBase<std::atomic<int>>;
extern template class RCObjectBase<int>;

/// An object that is created with `new`, and deleted by the last RCPtr that holds it. Threads may share it.
class RCObject : public RCObjectBase<std::atomic<int>> {};

/// Like RCObject, for objects that only one thread holds at a time. Counting is faster.
class LocalRCObject : public RCObjectBase<int> {};

/// Shares the ownership of an RCObject or a LocalRCObject. It can be created from a plain pointer at any
/// time, since the count is in the object.
template <class Type>
class RCPtr {
  public:
    RCPtr() noexcept = default;
    RCPtr(std::nullptr_t) noexcept {}
    RCPtr(Type* object) noexcept : object(object) {
        if (object) object->addReference();
    }
    RCPtr(const RCPtr& other) noexcept : RCPtr(other.object) {}
    RCPtr(RCPtr&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    template <class Other>
        requires std::convertible_to<Other*, Type*>
    RCPtr(const RCPtr<Other>& other) noexcept : RCPtr(static_cast<Type*>(other.get())) {}
    ~RCPtr() {
        if (object) object->dropReference();
    }

    RCPtr& operator=(RCPtr other) noexcept {
        std::swap(object, other.object);
        return *this;
    }
    void reset() noexcept { *this = RCPtr(); }

    Type* get() const noexcept { return object; }
    Type* operator->() const noexcept { return object; }
    Type& operator*() const noexcept { return *object; }
    explicit operator bool() const noexcept { return object != nullptr; }

    bool operator==(const RCPtr& other) const noexcept { return object == other.object; }
    bool operator==(const Type* other) const noexcept { return object == other; }
    std::strong_ordering operator<=>(const RCPtr& other) const noexcept {
        return std::compare_three_way()(object, other.object);
    }

  private:
    Type* object = nullptr;
};

} // namespace quor

/// As a key, a pointer stands for the object itself, and not for its content.
template <typename Type>
struct std::hash<quor::RCPtr<Type>> {
    size_t operator()(const quor::RCPtr<Type>& pointer) const noexcept {
        return std::hash<Type*>()(pointer.get());
    }
};
