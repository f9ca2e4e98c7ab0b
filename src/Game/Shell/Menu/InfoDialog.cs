/*
 * Keeps a title and a message, and shows them in upper case in a dialog when its round button is
 * clicked.
 */
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A small round button that opens a dialog with help about the control beside it.</summary>
public sealed class InfoDialog : Component, IView, IClickable
{
    public string title = "";
    public string message = "";

    public event Action? OnClick;

    /// <summary>
    /// The texts can be set after the view is built, because they are only read on a click.
    /// </summary>
    public static InfoDialog Create(string title, string message) => View<InfoDialog>().With(info =>
    {
        info.title = title;
        info.message = message;
    });

    void IView.Build() =>
        this.AsRow(gap: 0, RoundButton(GoogleIcons.info, 36, ButtonLook.Dark).With(button => button.Depth = 0).WhenClicked(Explain));

    private void Explain()
    {
        // Raised before the dialog opens, so subscribers run first.
        OnClick?.Invoke();
        var dialog = DialogUiManager.Instance.Show(
            GoogleIcons.info, title.ToUpperInvariant(), message.ToUpperInvariant(), yesIcon: GoogleIcons.check);
        dialog.OnBackgroundClicked += dialog.Close;
    }
}
