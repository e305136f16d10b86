/*
 * Lists the overlay's own members for IDispatch callers and links the table of its base interface.
 */
#include "sonolayer.h"

const com::DispatchTable& MembersOf(const ISonolayer*)
{
    // The null pointer only selects the overload.
    static const com::DispatchTable table{
        {
            com::Method<&ISonolayer::Open>("Open", 0x631fa, {"xmlstr"}),
            com::Method<&ISonolayer::Close>("Close", 0x63204),
            com::PropertyGet<&ISonolayer::get_audioDuration>("audioDuration", 0x6320e),
        },
        &MembersOf(static_cast<const IKIVVideoSource*>(nullptr))};
    return table;
}
