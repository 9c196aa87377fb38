#include "model/wiring/data_layout.h"

#include "model/wiring/output.h"

void DataLayout::FeedControlsTo(ControlSink& sink) const
{
    for (const auto& [output, offset] : m_controls)
        output->Feed(sink, offset);
}
