#pragma once

#include <type_traits>
#include <utility>

namespace ui {

class TControl;

namespace detail {
// Calls the function, or repaints when there is none.
void TellOfChange(TControl* control, void (TControl::*changed)());
}

// A published value of a control: read and assigned like a member. Assigning another value tells the control, which
// repaints itself unless the property names another function. What is no control, such as a menu item, always names
// one.
template <class T, class Owner = TControl>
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
        , changed_(static_cast<void (Owner::*)()>(changed))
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
        if constexpr (std::is_same_v<Owner, TControl>)
            detail::TellOfChange(control_, changed_);
        else
            (control_->*changed_)();
    }

    operator const T&() const { return value_; }
    const T& operator*() const { return value_; }
    const T* operator->() const { return &value_; }
    friend bool operator==(const Property& property, const T& value) { return property.value_ == value; }

private:
    Owner* control_;
    void (Owner::*changed_)() = nullptr;
    T value_;
};

}
