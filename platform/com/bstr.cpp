/*
 * Allocates, measures and frees BSTRs. The pointer handed out lies just behind a header with the
 * length, so the functions that free or measure step back over it.
 */
#include "bstr.h"

#include "platform/base/text.h"

#include <cstdint>
#include <cstring>
#include <new>

namespace {

struct Header {
    uint64_t length;
};

}

BSTR SysAllocString(std::u16string_view text)
{
    // One more unit for the closing zero: "ab" takes 8 + 3 * 2 = 14 bytes.
    void* block = ::operator new(sizeof(Header) + (text.size() + 1) * sizeof(char16_t));
    new (block) Header{text.size()};
    BSTR const copy = reinterpret_cast<BSTR>(static_cast<Header*>(block) + 1);
    text.copy(copy, text.size());
    copy[text.size()] = 0;
    return copy;
}

void SysFreeString(BSTR text)
{
    if (text)
        ::operator delete(reinterpret_cast<Header*>(text) - 1);
}

size_t SysStringLen(const char16_t* text)
{
    return text ? reinterpret_cast<const Header*>(text)[-1].length : 0;
}

namespace com {

std::string ToUtf8(const char16_t* text)
{
    return base::ToUtf8(View(text));
}
BSTR NewBstr(std::string_view utf8)
{
    return SysAllocString(base::ToUtf16(utf8));
}

}
