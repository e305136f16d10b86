/*
 * Lets a person pick one folder and asks may_choose_ twice: FollowChoice greys the button as the
 * selection changes, and accept() asks again, so a choice confirmed without the button is tested
 * too.
 */
#include "folder_dialog.h"

#include <QDialogButtonBox>
#include <QPushButton>

namespace ui {

FolderDialog::FolderDialog(const std::string& caption, const std::string& start, Host::MayChoose may_choose)
    : QFileDialog(nullptr, QString::fromStdString(caption), QString::fromStdString(start))
    , may_choose_(std::move(may_choose))
{
    setOptions(ShowDirsOnly | DontUseNativeDialog);
    setFileMode(Directory);
    setWindowModality(Qt::ApplicationModal);
    // The dialog has its own opinion of its button first.
    connect(this, &QFileDialog::currentChanged, this, &FolderDialog::FollowChoice, Qt::QueuedConnection);
    connect(this, &QFileDialog::directoryEntered, this, &FolderDialog::FollowChoice, Qt::QueuedConnection);
    // No signal has come yet, so the button's first state is asked for here.
    QMetaObject::invokeMethod(this, &FolderDialog::FollowChoice, Qt::QueuedConnection);
}

std::string FolderDialog::Choice() const
{
    // With nothing selected this is an empty string, which may_choose_ then gets.
    return selectedFiles().value(0).toStdString();
}

void FolderDialog::accept()
{
    if (may_choose_(Choice()))
        QFileDialog::accept();
}

void FolderDialog::FollowChoice()
{
    if (auto* const buttons = findChild<QDialogButtonBox*>())
        buttons->button(QDialogButtonBox::Open)->setEnabled(may_choose_(Choice()));
}

}
