#pragma once

#include "platform/widgets/coloured_text.h"

#include <QPlainTextEdit>
#include <QTimer>

/// The toolkit's editor for several lines, with colours and automatic indentation.
class TextView : public QPlainTextEdit {
public:
    TextView(QWidget* parent, Colouring colouring);

    /// With CR LF between its lines.
    std::string GetText() const;
    /// Keeps the view where it is.
    void SetText(const std::string& text);

    /// Has the colours follow a change of the text.
    void Recolour();
    /// Giving a line its colours looks like a change of the document to its observers.
    bool IsColouring() const { return m_isColouring; }

private:
    void keyPressEvent(QKeyEvent* event) override;
    void insertFromMimeData(const QMimeData* source) override;

    void ColourAll();
    void ColourVisibleLines();

    Colouring m_colouring;
    ColouredText m_coloured;
    QTimer m_pause;
    bool m_isColouring = false;
};
