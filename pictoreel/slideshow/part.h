#pragma once

#include "failure.h"

#include "platform/com/results.h"
#include "platform/com/server.h"

namespace slideshow {

// An object of one of the servers that the program is installed with. Throws when there is none.
template <class Coclass>
ComPtr<typename Coclass::Interface> CreatePart()
{
    using Interface = typename Coclass::Interface;
    void* object = nullptr;
    HRESULT const result = CoCreateInstance(Coclass::Clsid, nullptr, Interface::Iid, &object);
    if (Succeeded(result))
        return ComPtr<Interface>::Adopt(static_cast<Interface*>(object));
    std::string const reason = com::ReasonOf(result);
    throw Failure(reason.empty() ? "A part of this program is missing; please install it again"
                                 : "A part of this program cannot be loaded: " + reason);
}

}
