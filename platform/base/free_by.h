#pragma once

namespace base {

// For std::unique_ptr to an object of a C library: frees it by the library's own function.
template <auto Free>
struct FreeBy {
    template <class T>
    void operator()(T* object) const
    {
        Free(object);
    }
};

}
