/*
 * Lists the mixer's methods with the names, numbers and parameter names by which IDispatch callers
 * reach them.
 */
#include "audio_mixer.h"

const com::DispatchTable& MembersOf(const IKIVAudioMixer*)
{
    using I = IKIVAudioMixer;
    // Built at the first call and kept. Callers may have the numbers compiled in, so they must not
    // change.
    static const com::DispatchTable table{{
        com::Method<&I::SetAdditionalParam>("SetAdditionalParam", 0x65, {"ParamName", "ParamValue"}),
        com::Method<&I::GetAdditionalParam>("GetAdditionalParam", 0x66, {"ParamName", "ParamValue"}),
        com::Method<&I::SetFormat>("SetFormat", 0xC8, {"Format"}),
        com::Method<&I::SetXml>("SetXml", 0xC9, {"Xml", "Success"}),
        com::Method<&I::SetInitTime>("SetInitTime", 0xCA, {"Time"}),
        com::Method<&I::Transform>("Transform", 0x12D, {"AudioDataArray", "AudioDataOut"}),
    }};
    return table;
}
