#pragma once

namespace quor {

/// The base of whoever does something to objects according to their classes. It also derives from the VTarget
/// of each class that it knows.
class Visitor {
  public:
    virtual ~Visitor() = default;
};

template <class Visited>
class VTarget {
  public:
    virtual void visit(Visited& object) = 0;

  protected:
    ~VTarget() = default;
};

/// Hands the object to the visitor, if that knows this very class.
template <class Visited>
bool tryVisit(Visitor& visitor, Visited& object) {
    auto* const target = dynamic_cast<VTarget<Visited>*>(&visitor);
    if (target) target->visit(object);
    return target != nullptr;
}

} // namespace quor
