using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Workshop;

/// <summary>A row that shows one of the user's items in the workshop. Its image and texts must be set by the caller.</summary>
public sealed class WorkshopItemTile : Component, IView
{
    public Image image = null!;
    public Label itemName = null!;
    public Label author = null!;
    public OldButton rewrite = null!;

    void IView.Build() => this.AsRow(gap: Space.Small,
        image = Picture().Sized(160, 90),
        Column(itemName = Text().WithoutMarkup().Shrinking(), author = Caption("").WithoutMarkup().Shrinking()).Stretching(),
        rewrite = EditorButton(GoogleIcons.file_upload));
}
