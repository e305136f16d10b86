#pragma once

#include "mask.h"

namespace TimeLineEditing {

// One transform of a clip's picture or sound. Its times are fractions of the clip's duration.
class Effect : public DataPart {
public:
    explicit Effect(TimeLineObject* effect_list);

    // As the effect catalogue counts; -1 is none.
    int32_t GetId() const { return id_; }
    void SetId(int32_t id);
    // An effect that is not enabled stays in its list but does nothing.
    bool IsEnabled() const { return enabled_; }
    void SetEnabled(bool enabled);

    double GetBegin() const { return begin_; }
    double GetEnd() const { return end_; }
    // Where the fade-in ends and where the fade-out begins.
    double GetFadeIn() const { return fadein_; }
    double GetFadeOut() const { return fadeout_; }
    void SetFades(double fadein, double fadeout);
    // For an effect whose clip was cut to what lay between two fractions of it. The effect keeps its pace, so it may
    // begin before the clip and end after it. Where the clip now reaches farther than an effect that lasted to its
    // edge, the effect goes on.
    void NarrowTo(double begin, double end);
    // Ends what of the effect lies outside the clip. A fade across the clip's border gets shorter.
    void StayWithinClip();
    Mask* GetMask() { return &mask_; }
    const Mask* GetMask() const { return &mask_; }

    // The transform's parameters, in the order in which they were last set.
    int GetPropertyCount() const { return properties_.GetSize(); }
    bool GetPropertyName(int index, std::string& name) const;
    bool GetPropertyValue(int index, com::Variant& value) const;
    bool GetProperty(const std::string& name, com::Variant& value) const;
    // Refuses what a project cannot keep: a name that is no attribute name, and values other than numbers, truth and
    // text.
    bool SetProperty(const std::string& name, const VARIANT& value);
    void ClearProperties();

private:
    template <class Self, class Field>
    static void Fields(Self& self, Field field);
    void SaveContent(XML::XMLNodeWrapper node) const override;
    void ResetLists() override;
    void LoadContent(const XML::XMLNodeWrapper& node) override;
    void LoadProperty(const XML::XMLNodeWrapper& node);

    int32_t id_ = -1;
    double begin_ = 0;
    double end_ = 1;
    double fadein_ = 0;
    double fadeout_ = 1;
    bool enabled_ = true;
    Mask mask_{this};
    Templates::CMap<std::string, com::Variant> properties_;
};

}
