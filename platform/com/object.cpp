#include "object.h"

namespace com {

ComPtr<IUnknown> Countable::HoldIfAlive()
{
    uint32_t references = inner_.references;
    while (references > 0 && !inner_.references.compare_exchange_weak(references, references + 1)) { }
    return references > 0 ? ComPtr<IUnknown>::Adopt(&inner_) : nullptr;
}

HRESULT Countable::InnerUnknown::QueryInterface(const GUID& iid, void** found)
{
    if (!found)
        return E_POINTER;
    *found = iid == IUnknown::Iid ? this : object.Find(iid);
    if (!*found)
        return E_NOINTERFACE;
    if (*found == this)
        AddRef();
    else
        object.Identity()->AddRef();
    return S_OK;
}

}
