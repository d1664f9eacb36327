#include "battle/show/SequenceMgr.h"

#include "engine/Find.h"
#include "platform/Sound.h"

#include <algorithm>

namespace kelmor
{

void SequenceMgr::Describe(Type<Self>& type) { type.Fields<&Self::sequences>(); }

bool SequenceMgr::Play(std::string_view name, Finished finished)
{
    if (!s_instance) return false;
    SequenceMgr& self = *s_instance;
    const auto* known = FindIn(self.sequences, name, &SequenceCfg::name);
    if (!known || !known->sequencer) return false;
    Sequence& sequence = *known->sequencer;
    self.m_finished = finished;
    self.m_current = name;
    self.m_playing = sequence;
    self.On(sequence.onPlaybackFinished, &SequenceMgr::HandleSequencePlaybackFinished);
    sequence.SetRunningTime(0);
    sequence.Play();
    return true;
}

void SequenceMgr::HandleSequencePlaybackFinished(Sequence& sequence)
{
    if (m_playing != &sequence) return;
    m_playing = nullptr;
    std::exchange(m_finished, {})(m_current);
}

void USPlayBackgroundMusic::Describe(Type<Self>& type) { type.Fields<&Self::musicName>(); }
void USPlayBackgroundMusic::FireEvent()
{
    if (!musicName.empty()) PlayMusic(musicName);
}

void TriggerCameraFlashEvent::Describe(Type<Self>& type)
{
    type.Fields<&Self::camera, &Self::intensity, &Self::fadein, &Self::lasting, &Self::fadeout>();
}
void TriggerCameraFlashEvent::FireEvent()
{
    if (camera) camera->Flash(intensity, fadein, lasting, fadeout);
}

void TriggerCameraPathEvent::Describe(Type<Self>& type) { type.Fields<&Self::cameraPath>(); }
void TriggerCameraPathEvent::FireEvent()
{
    CameraPathAnimator* path = cameraPath.Get();
    if (!path && affectedObject) path = affectedObject->Get<CameraPathAnimator>();
    if (!path) return;
    path->GetObject().SetActive(true);
    if (path->animationObject) path->animationObject->SetActive(true);
    path->Stop();
    path->Seek(0);
    path->Play();
}

} // namespace kelmor
