#pragma once

#include "platform/ui/core/component.h"

#include <utility>

namespace ui {

// A published value of a control or another component: read and assigned like a member. Assigning another value calls
// the function that the property names, or repaints the control.
template <class T>
class Property {
public:
    template <class Owner>
    Property(Owner* owner, T value) : Property(owner, std::move(value), &Owner::Invalidate)
    {
    }
    template <class Owner, class Class>
    Property(Owner* owner, T value, void (Class::*changed)())
        : owner_(owner)
        , changed_(static_cast<void (TComponent::*)()>(changed))
        , value_(std::move(value))
    {
    }
    Property(const Property&) = delete;

    void operator=(const Property& other) { *this = other.value_; }
    void operator=(T value)
    {
        if (value == value_)
            return;
        value_ = std::move(value);
        (owner_->*changed_)();
    }

    operator const T&() const { return value_; }
    const T& operator*() const { return value_; }
    const T* operator->() const { return &value_; }
    friend bool operator==(const Property& property, const T& value) { return property.value_ == value; }
    friend bool operator==(const Property& property, const Property& other) { return property == other.value_; }

private:
    TComponent* owner_;
    void (TComponent::*changed_)();
    T value_;
};

}
