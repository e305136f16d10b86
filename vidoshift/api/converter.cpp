/*
 * Builds the table that ties each late-bound name and dispatch id of the converter to an interface
 * method and its argument names.
 */
#include "converter.h"

const com::DispatchTable& MembersOf(const IKIVUniversalConverter*)
{
    using I = IKIVUniversalConverter;
    // Built on the first call and then shared, so the returned reference stays valid.
    // VideoFilesCache has one id, 0x32, for reading and writing.
    static const com::DispatchTable table{{
        com::PropertyGet<&I::get_Status>("Status", 0xa, {"pStatus"}),
        com::PropertyGet<&I::get_VideoFilesCache>("VideoFilesCache", 0x32, {"ppunkVal"}),
        com::PropertyPut<&I::put_VideoFilesCache>("VideoFilesCache", 0x32, {"ppunkVal"}),
        com::Method<&I::Start>("Start", 0x64, {"XMLString"}),
        com::Method<&I::Stop>("Stop", 0x6e),
        com::Method<&I::Suspend>("Suspend", 0xc8),
        com::Method<&I::Resume>("Resume", 0xd2),
        com::Method<&I::SetAdditionalParam>("SetAdditionalParam", 0x1f4, {"ParamName", "ParamValue"}),
        com::Method<&I::GetAdditionalParam>("GetAdditionalParam", 0x1f5, {"ParamName", "ParamValue"}),
        com::Method<&I::_OnTimer>("_OnTimer", 0x2710),
    }};
    return table;
}
