#include "guid.h"

namespace com {

std::string ToText(const GUID& guid)
{
    std::string text;
    auto hex = [&](uint32_t value, int digits) {
        for (int i = digits - 1; i >= 0; i--)
            text += "0123456789ABCDEF"[value >> 4 * i & 15];
    };
    text += '{';
    hex(guid.data1, 8);
    text += '-';
    hex(guid.data2, 4);
    text += '-';
    hex(guid.data3, 4);
    text += '-';
    for (size_t i = 0; i < guid.data4.size(); i++) {
        if (i == 2)
            text += '-';
        hex(guid.data4[i], 2);
    }
    return text + '}';
}

}
