#include "model/module/ports.h"

#include "catalogue/kinds.h"
#include "model/module/module.h"
#include "model/references/reference.h"
#include "platform/files/archive.h"

namespace {

using Type = ConnectorType;

// The first versions that have:
constexpr int kVersionWithTypeFlags = 6;
constexpr int kVersionWithCaption = 11;
constexpr int kVersionWithFloatArrays = 88; ///< before it, they were called graphs

} // namespace

bool CInstPort::IsAdaptive() const
{
    return GetKind() == Kind::ModuleInput || GetKind() == Kind::ModuleOutput;
}

bool CInstPort::FollowsLinks() const
{
    return IsAdaptive() && (!m_adaptive.chosen || GetType() == Type::Template);
}

bool CInstPort::IsFixedStream() const
{
    return m_adaptive.IsFixedStream(GetType()) || m_adaptive.IsFixedStreamBoolean(GetType());
}

void CInstPort::SetType(Type type)
{
    InnerSide().SetType(type);
    OuterSide().SetType(type);
}

void CInstPort::Adopt(Type type)
{
    if (GetType() != Type::Template || !IsSettled(type))
        return;
    SetType(type);
    m_adaptive.Adopt(type);
}

void CInstPort::ForgetTypeIfUnlinked()
{
    if (!FollowsLinks() || InnerSide().IsLinked() || OuterSide().IsLinked())
        return;
    SetType(Type::Template);
    m_adaptive = {};
}

// A link's record names a module's connector by its index, so the order must never lag behind the ports' positions.

void CInstPort::SetPos(Point at)
{
    CInstRelay::SetPos(at);
    GetParent()->RecalcSize();
}

void CInstPort::LoadBin(ArchiveReader& archive, int version)
{
    CInstRelay::LoadBin(archive, version);
    GetParent()->RecalcSize();
}

void CInstPort::LoadType(int code, ArchiveReader& archive, int version)
{
    const Type type = ToConnectorType(code).value_or(Type::Template);
    SetType(type == Type::Graph && version < kVersionWithFloatArrays ? Type::FloatArray : type);
    if (version >= kVersionWithTypeFlags)
        m_adaptive = AdaptiveType::FromByte(archive.ReadU8(), version);
}

void CInstPort::OnPasted()
{
    ForgetTypeIfUnlinked();
    SetType(OpenType());
}

// The input port

CInstAllIn::CInstAllIn(const Placement& placement)
    : CInstPort(placement), m_outsideWhileAway(std::make_unique<CInstInput>(*GetParent(), Pin{Out(0).GetType()})),
      m_outside(m_outsideWhileAway.get())
{
}

void CInstAllIn::OnEnterModule()
{
    GetParent()->AddModuleIn(*this, std::move(m_outsideWhileAway));
}

void CInstAllIn::OnLeaveModule()
{
    m_outside->EndLinks();
    m_outsideWhileAway = GetParent()->RemoveModuleIn(*this);
}

void CInstAllIn::SaveExtra(ArchiveWriter& archive)
{
    if (!IsAdaptive())
        return;
    archive.WriteU8(static_cast<uint8_t>(GetType()));
    archive.WriteU8(m_adaptive.ToByte());
    archive.WriteText(m_caption);
}

void CInstAllIn::LoadExtra(ArchiveReader& archive, int version)
{
    if (!IsAdaptive())
        return;
    LoadType(archive.ReadU8(), archive, version);
    if (version >= kVersionWithCaption)
        m_caption = archive.ReadText();
}

std::string CInstAllIn::R2L_GetString(int id, CInstReference* reference, int)
{
    if (reference && reference->GetReferencedModule() == GetParent())
        return reference->GetMirroredString(id, m_outside->GetIndex());
    return m_outside->GetString(id, reference);
}

void CInstAllIn::ResolveType()
{
    if (IsFixedStream())
        m_outside->SetInOutType(NewTriggerId(), GetType());
    Adopt(Out(0).GetTemplateType(NewTriggerId()));
    Adopt(m_outside->GetFirstSourceType());
}

void CInstAllIn::OnOutsideLinksChanged()
{
    ResolveType();
    ForgetTypeIfUnlinked();
}

void CInstAllIn::OnOutputLinksChanged(int)
{
    if (!IsAdaptive())
        return;
    if (const Type open = OpenType(); open != Type::None && !Out(0).IsLinked())
        return Reopen(open);
    ResolveType();
    ForgetTypeIfUnlinked();
}

void CInstAllIn::Reopen(Type open)
{
    SetType(open);
    Out(0).ReLinkAll(NewTriggerId());
    if (GetType() == open)
        m_outside->SetInOutType(NewTriggerId(), open);
}

void CInstAllIn::SetOutputType(int out, Type type)
{
    if (out != 0 || !IsAdaptive())
        return;
    m_adaptive = AdaptiveType::Chosen(type);
    SetType(type);
    if (IsOpenStream(type))
        Reopen(type);
    ResolveType();
}

void CInstAllIn::R2L_SetInOutType(int id, Type type, int)
{
    const Type open = OpenType();
    if (open == Type::None || !m_typeRequest.Enter(id))
        return;
    SetType(AdaptStream(open, type));
    m_outside->SetInOutType(id, GetType());
}

void CInstAllIn::ReLinkAllFromOutside(int id)
{
    if (!m_relinkPass.Enter(id))
        return;
    if (IsFixedStream())
        m_outside->SetInOutType(NewTriggerId(), GetType());
    else
        Out(0).ReLinkAll(id);
}

// The output port

CInstAllOut::CInstAllOut(const Placement& placement)
    : CInstPort(placement), m_outsideWhileAway(std::make_unique<CInstOutput>(*GetParent(), Pin{In(0).GetType()})),
      m_outside(m_outsideWhileAway.get())
{
    QueueAfterLoad();
}

void CInstAllOut::OnEnterModule()
{
    GetParent()->AddModuleOut(*this, std::move(m_outsideWhileAway));
}

void CInstAllOut::OnLeaveModule()
{
    m_outside->EndLinks();
    m_outsideWhileAway = GetParent()->RemoveModuleOut(*this);
}

void CInstAllOut::SaveExtra(ArchiveWriter& archive)
{
    if (!IsAdaptive())
        return;
    archive.WriteI32(static_cast<int>(GetType()));
    archive.WriteU8(m_adaptive.ToByte());
}

void CInstAllOut::LoadExtra(ArchiveReader& archive, int version)
{
    if (IsAdaptive())
        LoadType(archive.ReadI32(), archive, version);
}

void CInstAllOut::Refresh()
{
    if (IsFixedStream())
        In(0).SetInOutType(NewTriggerId(), GetType());
}

void CInstAllOut::ResolveType()
{
    Adopt(In(0).GetFirstSourceType());
    Adopt(m_outside->GetTemplateType(NewTriggerId()));
    Refresh();
}

void CInstAllOut::OnInputLinksChanged(int)
{
    ResolveType();
    ForgetTypeIfUnlinked();
    Reopen(OpenType());
}

void CInstAllOut::OnOutsideLinksChanged()
{
    OnInputLinksChanged(0);
}

void CInstAllOut::Reopen(Type open)
{
    if (open == Type::None)
        return;
    SetType(open);
    m_outside->ReLinkAll(NewTriggerId());
    if (GetType() == open)
        In(0).SetInOutType(NewTriggerId(), open);
}

void CInstAllOut::SetInputType(int in, Type type)
{
    if (in != 0 || !IsAdaptive())
        return;
    m_adaptive = AdaptiveType::Chosen(type);
    SetType(type);
    ResolveType();
    Reopen(OpenType());
}

void CInstAllOut::SetTypeFromOutside(int id, Type type)
{
    const Type open = OpenType();
    if (open == Type::None || !m_typeRequest.Enter(id))
        return;
    SetType(AdaptStream(open, type));
    In(0).SetInOutType(id, GetType());
}

void CInstAllOut::L2R_ReLinkAll(int id, int)
{
    if (!m_relinkPass.Enter(id))
        return;
    if (IsFixedStream())
        Refresh();
    else
        m_outside->ReLinkAll(id);
}

void CInstAllOut::L2R_RelinkInLinksChanged(int id, int)
{
    if (m_relinkPass.Enter(id))
        m_outside->RelinkInLinksChanged(id);
}
