#pragma once

#include "platform/com/events.h"

namespace vidoshift {

// Forwards the progress events of a media object to the sinks of its owner, and their Cancel back to the media object.
// Event 1 carries some numbers and Cancel by reference. The owner must disconnect the relay before it is destroyed.
template <class E>
class ProgressRelay : public com::EventSink<E> {
public:
    using Forward = std::function<void(std::vector<com::Variant>)>;
    explicit ProgressRelay(Forward forward) : forward_(std::move(forward)) { }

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
        forward_(std::move(passed));

        if (answer.vt == (VT_BYREF | VT_BOOL))
            *answer.pboolVal = cancel;
        return S_OK;
    }

    Forward const forward_;
};

}
