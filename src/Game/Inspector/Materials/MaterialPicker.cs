using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>Offers the materials of the open level or block at the pointer.</summary>
internal static class MaterialPicker
{
    private const int Columns = 3;
    private const float Cell = 200;
    private const float Gap = 10;
    private const float MaxRowsSeen = 4.5f;

    /// <summary>Makes a card whose material a right click replaces.</summary>
    public static MaterialFieldPreview MakeCard(Action<Material> choose)
    {
        var card = View<MaterialFieldPreview>().WithTooltip("Right click to choose another");
        card.OnSelectedRight += _ => Open(card, choose);
        return card;
    }

    /// <summary>Shows all materials at the pointer. A click on one chooses it.</summary>
    private static void Open(MaterialFieldPreview card, Action<Material> choose)
    {
        var materials = BuilderManager.Instance.ResourceManager.MaterialProvider.Materials;
        if (materials.Count == 0)
        {
            Toasts.Instance.Left.Show(GoogleIcons.info, "Nothing to pick", "There are no materials yet", duration: 3);
            return;
        }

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

            offer.OffColor = offer.OnColor;
            current = offer.WithBackground(offer.OffColor);
        }

        var shownRows = MathF.Min(MaxRowsSeen, MathF.Ceiling(materials.Count / (float)Columns));
        picker.Show(Scroll(grid).Sized(Columns * (Cell + Gap) - Gap, shownRows * (Cell + Gap) - Gap).Transform);
        current?.SelectAndReveal();
    }
}
