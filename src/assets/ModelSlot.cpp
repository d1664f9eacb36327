#include "assets/ModelSlot.h"

#include "assets/ResourceMgr.h"
#include "config/Version.h"

namespace kelmor
{

void ModelSlot::Created() { On(ResourceMgr::OnProgressChanged, &Self::BundleArrived); }

void ModelSlot::Destroyed()
{
    if (m_loader) m_loader->Cancel();
    PutBack();
}

void ModelSlot::PutBack()
{
    if (m_model) CharacterDef::Unload(*m_model);
    m_model = nullptr;
}

void ModelSlot::Show(Wish wish)
{
    if (wish == m_wish) return;
    m_wish = std::move(wish);
    Load();
}

void ModelSlot::Load()
{
    if (m_loader) m_loader->Cancel();
    m_loader = nullptr;
    Cancel(&ModelSlot::Load);
    m_isWaiting = !m_wish.model.empty();
    if (!m_isWaiting) return PutBack();
    if (CharacterLoader::IsFull()) return Later(0, &ModelSlot::Load); // tries again in the next frame
    m_loader = CharacterLoader::BeginLoad(m_wish.model, m_wish.type,
                                          [self = Ref(this), wish = m_wish](const Ref<Object>& model, bool isPlaceholder) {
                                              if (self && self->m_wish == wish)
                                                  self->Take(model, isPlaceholder);
                                              else if (model)
                                                  CharacterDef::Unload(*model);
                                          },
                                          {.awakeningType = m_wish.awakeningType, .strategy = m_wish.strategy});
    if (!m_loader) Take({}, false);
}

void ModelSlot::Take(const Ref<Object>& model, bool isPlaceholder)
{
    PutBack();
    m_isWaiting = false;
    m_isPlaceholder = isPlaceholder;
    m_model = model;
    if (model) {
        model->SetParent(&GetObject(), Keep::Local);
        model->SetLocalPosition(Vec3(0));
        model->SetLocalRotation({1, 0, 0, 0});
        model->SetLayerOfTree(GetObject().Layer());
        Dye();
    }
    onShown(model.Get());
}

// The model may have been used for an enemy before, so its colour must be set again. If it isn't visible yet, this happens when
// it is shown.
void ModelSlot::Dye()
{
    if (m_model && m_model->IsActive()) CharacterDef::SetDyeColor(*m_model, m_wish.side);
}

void ModelSlot::BundleArrived(const std::string& bundle)
{
    if (!m_isPlaceholder || KUtility::GetCharacterAssetBundleName(m_wish.model) != bundle) return;
    m_isPlaceholder = false; // reset first, because loading raises this event again
    Load();
}

} // namespace kelmor
