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
    CInstAdaptive::LoadType(type == Type::Graph && version < kVersionWithFloatArrays ? Type::FloatArray : type,
                            version >= kVersionWithTypeFlags ? archive.ReadU8() : 0, version);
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
    archive.WriteU8(GetOrigin());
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

void CInstAllIn::SettleType()
{
    if (Out(0).IsLinked() || m_outside->IsLinked() || !IsOpen()) // a stream stays one when all its links have gone
        CInstPort::SettleType();
}

// The output port

CInstAllOut::CInstAllOut(const Placement& placement)
    : CInstPort(placement), m_outsideWhileAway(std::make_unique<CInstOutput>(*GetParent(), Pin{In(0).GetType()})),
      m_outside(m_outsideWhileAway.get())
{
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
    archive.WriteU8(GetOrigin());
}

void CInstAllOut::LoadExtra(ArchiveReader& archive, int version)
{
    if (IsAdaptive())
        LoadType(archive.ReadI32(), archive, version);
}

void CInstAllOut::L2R_RelinkInLinksChanged(int id, int)
{
    if (m_relinkPass.Enter(id))
        m_outside->RelinkInLinksChanged(id);
}
