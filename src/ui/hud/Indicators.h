#pragma once

#include "engine/ui/UIPictures.h"
#include "proto/player.pb.h"

namespace kelmor
{

// Highlights a change: for half a second, the widget is enlarged and coloured.
class ChangeEffect : public Component
{
    COMPONENT(ChangeEffect)
    Color increasingColor{0, 1, 0, 1}, decreasingColor{1, 0, 0, 1};
    float changingScale = 1.5f;
    float changingTime = 0.5f; // seconds

    void Play(bool rises); // continues a running effect from its current state
    static ChangeEffect& Of(UIWidget& widget, float scale = 1.5f);

private:
    void Created() override;
    void Step(float time);
    Ref<UIWidget> m_widget;
    Vec3 m_originalScale{1};
    Color m_originalColor = kWhite, m_color = kWhite;
    float m_height = 0; // 0 at rest, 1 in the middle
};

// A label that shows a number and updates itself.
class DataIndicator : public UILabel
{
    PLAIN_COMPONENT(DataIndicator)
    int CurrentVal() const { return m_currentVal; }
    void UpdateData(bool force);

protected:
    virtual int GetData() const = 0; // called each frame
    virtual std::string GetString() const { return std::to_string(m_currentVal); }
    void Started() override { UpdateData(true); }
    void Update() override { UpdateData(false); }

private:
    int m_currentVal = std::numeric_limits<int>::min();
};

class CrystalIndicator : public DataIndicator // gems
{
    PLAIN_COMPONENT(CrystalIndicator)
    int GetData() const override;
};
class LevelIndicator : public DataIndicator
{
    PLAIN_COMPONENT(LevelIndicator)
    int GetData() const override;
};
class TitleIndicator : public DataIndicator
{
    PLAIN_COMPONENT(TitleIndicator)
    int GetData() const override;
    std::string GetString() const override;
};
class ResourceIndicator : public DataIndicator // with its icon; "N/A" before the player's data has been loaded
{
    COMPONENT(ResourceIndicator)
    proto::ResourceType resource = proto::ResGoldCurrency;
    Ref<UISprite> icon;
    int GetData() const override;
    std::string GetString() const override;

protected:
    void Started() override;
};
class ExpIndicator : public DataIndicator // "Exp.120" and the progress to the next level
{
    COMPONENT(ExpIndicator)
    Ref<UISprite> bar;
    int GetData() const override;
    std::string GetString() const override;

protected:
    void Started() override;

private:
    void RefreshData();
};
class NameIndicator : public DataIndicator
{
    PLAIN_COMPONENT(NameIndicator)
    int GetData() const override { return 0; }
    std::string GetString() const override;
};

} // namespace kelmor
