#pragma once

#include "platform/com/unknown.h"

#include <type_traits>

namespace vidoshift {

// Gives a caller's out value; S_FALSE without a place for it.
template <class T>
HRESULT Answer(T* place, std::type_identity_t<T> value)
{
    if (!place)
        return S_FALSE;
    *place = value;
    return S_OK;
}

// The answer to a request that cannot be served: nothing, and S_FALSE.
template <class T>
HRESULT Refuse(T* place)
{
    Answer(place, T());
    return S_FALSE;
}

// Gives an object, perhaps none, with a reference for the caller.
template <class T>
HRESULT AnswerObject(IUnknown** place, ComPtr<T> object)
{
    if (!place)
        return S_FALSE;
    *place = object.Detach();
    return S_OK;
}

}
