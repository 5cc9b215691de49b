#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <exception>
#include <utility>

namespace quor {

/// Thrown when more pointers guard an object than can be counted.
class EBadGuardedPtr : public std::exception {
  public:
    const char* what() const noexcept override { return "EBadGuardedPtr"; }
};

/// An object that its owner may destroy at any time. Every GuardedPtr to it then becomes null. Code on
/// another thread must own the object itself, so that the object isn't destroyed meanwhile.
class GuardedObject {
  public:
    GuardedObject() noexcept = default;
    /// Pointers to an object don't guard its copy.
    GuardedObject(const GuardedObject&) noexcept {}
    GuardedObject& operator=(const GuardedObject&) noexcept { return *this; }
    virtual ~GuardedObject();

  protected:
    /// A word that the object shares with its guards. The last of them deletes the word. The highest bit is
    /// set while the object is alive. The other bits count the guards.
    using GuardWord = std::atomic<std::uint32_t>;
    static constexpr std::uint32_t aliveBit = 0x80000000;

    GuardWord* guardWord() const;

  private:
    friend class Guard;

    mutable std::atomic<GuardWord*> sharedGuardWord{nullptr};
};

/// Tells whether an object still exists. With a guard, an object can find out whether it has survived a
/// signal or a dialog:
///
///     const Guard self(this);
///     changed.emit();
///     if (self.isAlive()) refresh();
class Guard {
  public:
    Guard() noexcept = default;
    explicit Guard(const GuardedObject* object);
    Guard(const Guard& other) : word(other.word) { add(); }
    Guard(Guard&& other) noexcept : word(std::exchange(other.word, nullptr)) {}
    ~Guard() {
        if (word) release();
    }
    Guard& operator=(Guard other) noexcept {
        std::swap(word, other.word);
        return *this;
    }

    /// False if the guard has no object.
    bool isAlive() const noexcept {
        return word && (word->load(std::memory_order_acquire) & GuardedObject::aliveBit) != 0;
    }

  private:
    void add() const;
    void release() noexcept;

    GuardedObject::GuardWord* word = nullptr;
};

/// Points to a GuardedObject without owning it. Becomes null when the object is destroyed.
template <class Type>
class GuardedPtr {
  public:
    GuardedPtr() noexcept = default;
    GuardedPtr(std::nullptr_t) noexcept {}
    GuardedPtr(Type* object) : guard(object), object(object) {}
    template <class Other>
        requires std::convertible_to<Other*, Type*>
    GuardedPtr(const GuardedPtr<Other>& other) : guard(other.guard), object(other.get()) {}

    void reset() noexcept { *this = GuardedPtr(); }

    Type* get() const noexcept { return guard.isAlive() ? object : nullptr; }
    Type* operator->() const noexcept { return get(); }
    Type& operator*() const noexcept { return *get(); }
    explicit operator bool() const noexcept { return get() != nullptr; }

    /// Pointers to destroyed objects equal null.
    bool operator==(const GuardedPtr& other) const noexcept { return get() == other.get(); }
    bool operator==(const Type* other) const noexcept { return get() == other; }

  private:
    template <class Other>
    friend class GuardedPtr;

    Guard guard;
    Type* object = nullptr;
};

/// A guarded object that also counts its owners: the last RefCountedGuardedPtr deletes it.
class RefCountedGuardedObject : public GuardedObject {
  public:
    RefCountedGuardedObject() noexcept = default;
    RefCountedGuardedObject(const RefCountedGuardedObject& other) noexcept : GuardedObject(other) {}
    RefCountedGuardedObject& operator=(const RefCountedGuardedObject&) noexcept { return *this; }

  private:
    template <class Type>
    friend class RefCountedGuardedPtr;

    void addStrongReference() const noexcept { ++strongCount; }
    void dropStrongReference() const noexcept;

    mutable std::atomic<int> strongCount{0};
};

/// Shares the ownership of a RefCountedGuardedObject. Becomes null if the object is destroyed in another way.
template <class Type>
class RefCountedGuardedPtr {
  public:
    RefCountedGuardedPtr() noexcept = default;
    RefCountedGuardedPtr(std::nullptr_t) noexcept {}
    RefCountedGuardedPtr(Type* object) : guard(object), object(object) {
        if (object) object->addStrongReference();
    }
    RefCountedGuardedPtr(const RefCountedGuardedPtr& other) : RefCountedGuardedPtr(other.get()) {}
    RefCountedGuardedPtr(RefCountedGuardedPtr&& other) noexcept
        : guard(std::move(other.guard)), object(std::exchange(other.object, nullptr)) {}
    template <class Other>
        requires std::convertible_to<Other*, Type*>
    RefCountedGuardedPtr(const RefCountedGuardedPtr<Other>& other)
        : RefCountedGuardedPtr(static_cast<Type*>(other.get())) {}
    ~RefCountedGuardedPtr() {
        if (guard.isAlive()) object->dropStrongReference();
    }

    RefCountedGuardedPtr& operator=(RefCountedGuardedPtr other) noexcept {
        std::swap(guard, other.guard);
        std::swap(object, other.object);
        return *this;
    }
    void reset() noexcept { *this = RefCountedGuardedPtr(); }

    Type* get() const noexcept { return guard.isAlive() ? object : nullptr; }
    Type* operator->() const noexcept { return get(); }
    Type& operator*() const noexcept { return *get(); }
    explicit operator bool() const noexcept { return get() != nullptr; }
    operator GuardedPtr<Type>() const { return get(); }

    /// Pointers to destroyed objects equal null.
    bool operator==(const RefCountedGuardedPtr& other) const noexcept { return get() == other.get(); }
    bool operator==(const Type* other) const noexcept { return get() == other; }

  private:
    Guard guard;
    Type* object = nullptr;
};

} // namespace quor
