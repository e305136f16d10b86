#pragma once

#include <utility>

namespace ui {

class TControl;

namespace detail {
// Calls the function, or repaints when there is none.
void TellOfChange(TControl* control, void (TControl::*changed)());
}

// A published value of a control: read and assigned like a member. Assigning another value tells the control, which
// repaints itself unless the property names another function.
template <class T>
class Property {
public:
    template <class Control>
    Property(Control* control, T value) : control_(control)
                                        , value_(std::move(value))
    {
    }
    template <class Control, class Class>
    Property(Control* control, T value, void (Class::*changed)())
        : control_(control)
        , changed_(static_cast<void (TControl::*)()>(changed))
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
        detail::TellOfChange(control_, changed_);
    }

    operator const T&() const { return value_; }
    const T& operator*() const { return value_; }
    const T* operator->() const { return &value_; }
    friend bool operator==(const Property& property, const T& value) { return property.value_ == value; }

private:
    TControl* control_;
    void (TControl::*changed_)() = nullptr;
    T value_;
};

}
