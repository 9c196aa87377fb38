#pragma once

#include "components/gui/edits/edit_base.h"

class CInstEditInt : public CInstEditBase {
public:
    using CInstEditBase::CInstEditBase;

private:
    int R2L_GetInt(int id, int out) override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    std::string GetText() const override;
    void SetText(const std::string& text) override;
    void ReadInput(int id) override { m_value = In(0).GetInt(id); }

    int m_value = 0;
};

class CInstEditFloat : public CInstEditBase {
public:
    using CInstEditBase::CInstEditBase;

private:
    float R2L_GetFloat(int id, int out) override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    std::string GetText() const override;
    void SetText(const std::string& text) override;
    void ReadInput(int id) override { m_value = In(0).GetFloat(id); }

    float m_value = 0;
};
