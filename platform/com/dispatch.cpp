#include "dispatch.h"

#include "platform/base/text.h"

#include <algorithm>

namespace com {
namespace {

bool Answers(const DispatchMember& member, std::string_view name)
{
    if (base::EqualIgnoringCase(member.name, name))
        return true;
    std::string const prefix = member.flags == DISPATCH_PROPERTYGET ? "get_"
        : member.flags == DISPATCH_PROPERTYPUT                      ? "put_"
                                                                    : "";
    return !prefix.empty() && base::EqualIgnoringCase(prefix + member.name, name);
}

bool HasParameter(const DispatchMember& member, std::string_view name)
{
    return std::ranges::any_of(member.parameters, [&](auto& own) { return base::EqualIgnoringCase(own, name); });
}

}

HRESULT DispatchTable::GetIds(const char16_t* const* names, uint32_t count, DISPID* ids) const
{
    HRESULT result = S_OK;
    for (uint32_t i = 0; i < count; i++) {
        std::string const name = base::ToUtf8(names[i]);
        auto const member = std::ranges::find_if(members_, [&](auto& m) { return Answers(m, name); });
        if (member != members_.end()) {
            ids[i] = member->id;
        } else if (std::ranges::any_of(members_, [&](auto& m) { return HasParameter(m, name); })) {
            ids[i] = 0;
        } else {
            ids[i] = DISPID_UNKNOWN;
            result = DISP_E_UNKNOWNNAME;
        }
    }
    return result;
}

const DispatchMember* DispatchTable::Find(DISPID id, uint16_t flags) const
{
    auto const member = std::ranges::find_if(members_, [&](auto& m) { return m.id == id && (m.flags & flags); });
    if (member != members_.end())
        return &*member;
    return base_ ? base_->Find(id, flags) : nullptr;
}

}
