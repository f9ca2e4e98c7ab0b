using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>A pop-up in which the author picks a material of the level or block that is open in the editor.</summary>
internal static class MaterialPicker
{
    private const int Columns = 3;
    private const float Cell = 200;
    private const float Gap = 10;
    private const float MaxRowsSeen = 4.5f;

    /// <summary>Creates a card that shows a material. A right click on the card opens the pop-up.</summary>
    public static MaterialFieldPreview MakeCard(Action<Material> choose)
    {
        var card = View<MaterialFieldPreview>().WithTooltip("Right click to choose another");
        card.OnSelectedRight += _ => Open(card, choose);
        return card;
    }

    /// <summary>Opens the pop-up next to the pointer. A click on a material chooses it and closes the pop-up.</summary>
    private static void Open(MaterialFieldPreview card, Action<Material> choose)
    {
        var materials = BuilderManager.Instance.ResourceManager.MaterialProvider.Materials;
        if (materials.Count == 0)
        {
            Toasts.Instance.Left.Show(GoogleIcons.info, "Nothing to pick", "There are no materials yet", duration: 3);
            return;
        }

        // The pop-up closes when its anchor is hidden.
        var picker = View<QuickPicker>();
        picker.Anchor = card;
        var grid = Element<GridLayout>("Materials");
        grid.CellSize = new Vector2(Cell, Cell);
        grid.Spacing = new Vector2(Gap, Gap);
        grid.Columns = Columns;
        MaterialFieldPreview? current = null;
        foreach (var material in materials)
        {
            var offer = grid.Add(View<MaterialFieldPreview>());
            var chooseAndClose = picker.Closing(() => choose(material));
            offer.Material = material;
            offer.OnSelected += _ => chooseAndClose();
            if (!ReferenceEquals(material, card.Material)) continue;

            // Highlights the current material by giving it the colour of a pressed card.
            offer.OffColor = offer.OnColor;
            current = offer.WithBackground(offer.OffColor);
        }

        var shownRows = MathF.Min(MaxRowsSeen, MathF.Ceiling(materials.Count / (float)Columns));
        picker.Show(Scroll(grid).Sized(Columns * (Cell + Gap) - Gap, shownRows * (Cell + Gap) - Gap).Transform);
        current?.SelectAndReveal();
    }
}
