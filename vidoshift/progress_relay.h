#pragma once

#include "platform/com/events.h"

namespace vidoshift {

// Hears of an outside object's progress, event 1 with some numbers and a Cancel by reference, and passes it on to its
// owner's own sinks. Their answer goes back to the outside object. The owner disconnects it before it goes away.
template <class E>
class ProgressRelay : public com::EventSink<E> {
public:
    using PassOn = std::function<void(std::vector<com::Variant>)>;
    explicit ProgressRelay(PassOn pass_on) : pass_on_(std::move(pass_on)) { }

private:
    HRESULT OnEvent(DISPID event, const com::Arguments& arguments) override
    {
        if (event != 1)
            return E_NOTIMPL;
        uint32_t const last = arguments.Count() - 1;
        VARIANT const answer = arguments[last];
        VARIANT_BOOL cancel = ToVariantBool(com::Variant(answer).AsBool().value_or(false));

        std::vector<com::Variant> passed;
        for (uint32_t i = 0; i < last; i++)
            passed.push_back(com::Variant::Int(com::Variant(arguments[i]).AsInt().value_or(0)));
        passed.push_back(com::Variant::BoolByRef(&cancel));
        pass_on_(std::move(passed));

        if (answer.vt == (VT_BYREF | VT_BOOL))
            *answer.pboolVal = cancel;
        return S_OK;
    }

    PassOn const pass_on_;
};

}
