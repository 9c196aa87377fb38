#pragma once

#include "engine/streams/stream_component.h"

/// A stream component whose texts are in the engine's own dialect (asm/engine_dialect.h), which can move EBP. They are
/// assembled in every compile, when the connectors and the declared floats have their places.
class CInstDynBase : public CInstDynBase2 {
public:
    explicit CInstDynBase(const Placement& placement);

protected:
    void SetText(int stage, std::string text) { m_texts[stage] = std::move(text); }
    void AddFloatDecl(std::string name, float value);

private:
    void CompileStage(int id, int stage, CodeBuffer& code) override;

    std::array<std::string, kStageCount> m_texts;
};
