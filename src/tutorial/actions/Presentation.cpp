#include "battle/show/SequenceMgr.h"
#include "core/GameModes.h"
#include "core/LevelMgr.h"
#include "engine/Engine.h"
#include "engine/Text.h"
#include "platform/sound/BackgroundMusicMgr.h"
#include "platform/sound/SoundMgr.h"
#include "tutorial/TutorialMgr.h"
#include "ui/Dialog.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"
#include "ui/TutorialOverlay.h"

// Scenes, movies, music, fades and waits.
namespace kelmor
{
namespace
{

const BuiltInAction loadManor{"LoadManor", [] { GameModes::Instance().TutorialSetScene(proto::GAMEMODE_MANOR); }};

// Plays the scene's cut scene with the interface hidden.
class TActionCutScene : public TutorialAction
{
    PLAIN_COMPONENT(TActionCutScene)
public:
    void LoadFrom(const ActionRow& row) override { m_sceneName = row.Text("Scene Name"); }
    void Execute() override
    {
        TutorialMgr::Instance().LoadingBlock = true;
        if (!LevelMgr::Instance().LoadLevelAsync(m_sceneName,
                                                 {.onLoaded = {*this, Method<bool>(&TActionCutScene::OnLevelLoaded)}}))
            End();
    }
    void Abort() override
    {
        TutorialMgr::Instance().LoadingBlock = false;
        if (m_sequence && m_sequence->IsPlaying()) m_sequence->Stop();
    }

private:
    void OnLevelLoaded(const bool& failed)
    {
        GameUI::SwitchWhenIdle("Empty"); // the loading screen must not stay, even if there is nothing to play
        const auto sequences = failed ? std::vector<Sequence*>() : Object::FindAll<Sequence>();
        if (sequences.empty()) return End();
        m_sequence = *sequences.front();
        On(m_sequence->onPlaybackFinished, &TActionCutScene::End);
        m_sequence->Play();
    }
    void End()
    {
        Abort();
        ActionComplete();
    }
    std::string m_sceneName;
    Ref<Sequence> m_sequence;
};
const ActionSheet cutScene{"TutorialActionCutScene", "CutScene", &TypeOf<TActionCutScene>};

class TActionCinematic : public TutorialAction
{
    PLAIN_COMPONENT(TActionCinematic)
public:
    void LoadFrom(const ActionRow& row) override { m_location = row.Text("Location"); }
    void Execute() override { Play(); }
    void Abort() override { GameUI::CloseDialog("Cinematic"); }

private:
    Process Play()
    {
        co_await ShowDialog("Cinematic", UICinematicInfo{m_location + "_android.mp4"}); // at once if another one plays
        ActionComplete();
    }
    std::string m_location;
};
const ActionSheet cinematic{"TutorialActionCinematics", "Cinematics", &TypeOf<TActionCinematic>};

// Fades the screen to a colour, or back to the game.
class TActionFadeInColor : public TutorialAction
{
    PLAIN_COMPONENT(TActionFadeInColor)
public:
    void LoadFrom(const ActionRow& row) override
    {
        const std::string color = row.Text("Color");
        m_in = !color.empty();
        ReadCell(color, m_color);
        m_sec = row.Number("Time", 1.0f);
    }
    void Execute() override
    {
        const Callback<> ended(*this, Method<>(&TActionFadeInColor::ActionComplete));
        TutorialOverlay& overlay = TutorialOverlay::Current();
        if (!(m_in ? overlay.ScreenFadeIn(m_sec, m_color, ended) : overlay.ScreenFadeOut(m_sec, ended))) ActionComplete();
    }
    void Abort() override { TutorialOverlay::Current().StopScreenFade(); }
    bool CancelableAfterEffect() const override { return m_in; }

private:
    Color m_color;
    float m_sec = 1;
    bool m_in = false;
};
const ActionSheet fade{"TutorialFadeScreen", "FadeScreen", &TypeOf<TActionFadeInColor>};

class TActionSlideShow : public TutorialAction
{
    PLAIN_COMPONENT(TActionSlideShow)
public:
    void LoadFrom(const ActionRow& row) override
    {
        m_id = row.Text("Slide Show");
        m_times = {.fadeIn = row.Number("Fade In Time", 1.0f),
                   .fadeInPause = row.Number("Fade In Pause", 1.0f),
                   .fadeOut = row.Number("Fade Out Time", 1.0f),
                   .fadeOutPause = row.Number("Fade Out Pause", 1.0f)};
    }
    void Execute() override
    {
        const Callback<> ended(*this, Method<>(&TActionSlideShow::ActionComplete));
        if (!TutorialOverlay::Current().SlideShow(m_id, m_times, ended)) ActionComplete();
    }

private:
    std::string m_id;
    TutorialOverlay::SlideTimes m_times;
};
const ActionSheet slideShow{"TutorialSlideShow", "SlideShow", &TypeOf<TActionSlideShow>};

class TActionDelay : public TutorialAction
{
    PLAIN_COMPONENT(TActionDelay)
public:
    void LoadFrom(const ActionRow& row) override { m_left = row.Number("Time", 0.0f); }
    void Execute() override
    {
        if (m_left <= 0) ActionComplete();
    }
    void UpdateAction() override
    {
        if ((m_left -= Clock::Frame()) <= 0) ActionComplete();
    }

private:
    double m_left = 0; // seconds of the game
};
const ActionSheet delay{"TutorialDelay", "Delay", &TypeOf<TActionDelay>};

const ActionSheet sound{"TutorialSounds", "Sounds", [](const ActionRow& row) {
                            const std::string clip = row.Text("Clip");
                            if (!EqualsIgnoringCase(row.Text("IsMusic", "true"), "true"))
                                SoundMgr::PlayRandom(clip, SoundMgr::GetAudioSource("TutorialDialogue"));
                            else if (EqualsIgnoringCase(row.Text("Crossfade"), "true"))
                                BackgroundMusicMgr::Crossfade(clip);
                            else
                                BackgroundMusicMgr::Play(clip, row.Number("StartTime", 0.0f)); // seconds
                        }};

} // namespace
} // namespace kelmor
