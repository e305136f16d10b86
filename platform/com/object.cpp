#include "object.h"

namespace com {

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
