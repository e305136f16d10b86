#pragma once
// Events: OnClick(this) calls whoever listens, or nobody.

#include "reference.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <typeinfo>
#include <utility>
#include <vector>

namespace ui {

// Called for an exception that left a handler and has nobody above who could take it, while it is being handled.
inline void (*ReportHandlerError)() = [] { throw; };

// While one lives, a component is being deleted, which nothing can stop: what handlers throw about it is reported, and
// the deletion goes on.
class DeletionScope {
public:
    DeletionScope() : DeletionScope(true) { }
    ~DeletionScope() { active_ = outside_; }
    DeletionScope(const DeletionScope&) = delete;
    void operator=(const DeletionScope&) = delete;
    static bool Active() { return active_; }

private:
    friend class HandlerScope;
    explicit DeletionScope(bool active) : outside_(std::exchange(active_, active)) { }

    static inline thread_local bool active_ = false;
    bool const outside_;
};

// While one lives, a handler of somebody else is on the stack: deleted components stay in memory until it has returned.
class HandlerScope {
public:
    HandlerScope() { depth_++; }
    ~HandlerScope() { depth_--; }
    HandlerScope(const HandlerScope&) = delete;
    void operator=(const HandlerScope&) = delete;
    static bool Active() { return depth_ > 0; }

private:
    static inline thread_local int depth_ = 0;
    DeletionScope const own_errors_{false}; // which the handler may catch itself
};

template <class Signature>
class Closure;

// A function of an object. Two closures are equal when they call the same function of the same object; one made from
// a lambda equals only its copies. An empty closure answers a value-initialised result, and so does one whose receiver
// (a Referable, such as every component) has died.
template <class Result, class... Arguments>
class Closure<Result(Arguments...)> {
public:
    Closure() = default;
    Closure(std::nullptr_t) { }

    template <class Object, class Class>
    Closure(Object* object, Result (Class::*method)(Arguments...))
        : callee_(std::make_shared<Method<Object, decltype(method)>>(object, method))
    {
    }
    template <class Object, class Class>
    Closure(Object* object, Result (Class::*method)(Arguments...) const)
        : callee_(std::make_shared<Method<Object, decltype(method)>>(object, method))
    {
    }
    template <class Function>
        requires(!std::same_as<std::remove_cvref_t<Function>, Closure> &&
            std::is_invocable_r_v<Result, Function, Arguments...>)
    Closure(Function function) : callee_(std::make_shared<Lambda>(std::move(function)))
    {
    }

    Result operator()(Arguments... arguments) const
    {
        if (!*this)
            return Result();
        // The handler may replace this closure or delete its holder.
        auto const callee = callee_;
        bool const deleting = DeletionScope::Active();
        HandlerScope const running;
        if (!deleting)
            return callee->Call(arguments...);
        try {
            return callee->Call(arguments...);
        } catch (...) {
            ReportHandlerError();
            return Result();
        }
    }

    explicit operator bool() const { return callee_ && callee_->Alive(); }

    bool operator==(const Closure& other) const
    {
        return callee_ == other.callee_ || (callee_ && other.callee_ && callee_->Equals(*other.callee_));
    }

private:
    struct Callee {
        virtual ~Callee() = default;
        virtual Result Call(Arguments&... arguments) = 0;
        virtual bool Alive() const { return true; }
        virtual bool Equals(const Callee&) const { return false; }
    };

    struct Lambda final : Callee {
        explicit Lambda(std::function<Result(Arguments...)> function) : function(std::move(function)) { }
        Result Call(Arguments&... arguments) override { return function(std::forward<Arguments>(arguments)...); }
        std::function<Result(Arguments...)> function;
    };

    template <class Object, class Pointer>
    struct Method final : Callee {
        static constexpr bool kWatched = std::derived_from<Object, Referable>;
        Method(Object* object, Pointer method) : object(object), method(method) { }
        Result Call(Arguments&... arguments) override
        {
            Object* receiver = object;
            return (receiver->*method)(std::forward<Arguments>(arguments)...);
        }
        bool Alive() const override { return static_cast<Object*>(object) != nullptr; }
        bool Equals(const Callee& other) const override
        {
            auto* same = dynamic_cast<const Method*>(&other);
            return same && static_cast<Object*>(same->object) == static_cast<Object*>(object) && same->method == method;
        }
        std::conditional_t<kWatched, Ref<Object>, Object*> object;
        Pointer method;
    };

    std::shared_ptr<Callee> callee_;
};

// The usual event, which names its sender.
class TComponent;
using TNotifyEvent = Closure<void(TComponent*)>;

// An event with any number of receivers. They may come and go while it is being told; dead ones are forgotten.
template <class... Arguments>
class Signal {
public:
    using Receiver = Closure<void(Arguments...)>;

    // A receiver is told once, however often it is added.
    void Add(Receiver receiver)
    {
        if (std::find(receivers_.begin(), receivers_.end(), receiver) == receivers_.end())
            receivers_.push_back(std::move(receiver));
    }
    void Remove(const Receiver& receiver) { std::erase(receivers_, receiver); }

    void operator()(Arguments... arguments)
    {
        std::erase_if(receivers_, [](const Receiver& receiver) { return !receiver; });
        auto const receivers = receivers_;
        for (const Receiver& receiver : receivers)
            receiver(arguments...);
    }

private:
    std::vector<Receiver> receivers_;
};

}
