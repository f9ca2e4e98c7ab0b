/*
 * Binds each widget directly to a property of BuilderSettingsManager, so there is no code here for
 * saving or applying. The palette follows the same properties: PrefabsUi passes them on to the
 * grid, the search box and the category list.
 */
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The content of the palette's settings dialog. Every change takes effect immediately.</summary>
public sealed class PrefabSettings : Component, IView
{
    /// <summary>
    /// PrefabGrid clamps its cell size to these limits too, so the slider and the grid stay in
    /// step.
    /// </summary>
    public const int MinCellSize = 100;
    public const int MaxCellSize = 400;

    void IView.Build()
    {
        var settings = SettingsManager.Instance.BuilderSettingsManager;
        Slider gridCellSizeSlider;
        ListView showTypes;
        this.AsColumn(Space.Small,
            MakeSwitch("SEARCH", settings.SearchEnabled),
            MakeSwitch("SEVERAL CATEGORIES", settings.MultiselectCategories),
            MakeSwitch("OUTLINES", settings.ShowOutline),
            MakeSwitch("NAMES", settings.ShowText),
            Column(Caption("CARD SIZE"), gridCellSizeSlider = View<Slider>()),
            Column(Caption("SHOW"), showTypes = ListView.Choice()));

        gridCellSizeSlider.Min = MinCellSize;
        gridCellSizeSlider.Max = MaxCellSize;
        // From 100 to 400, this gives 31 possible sizes.
        gridCellSizeSlider.Step = 10;
        gridCellSizeSlider.FullFormat = "{0:F0}";
        settings.GridCellSize.BindProperty(gridCellSizeSlider.ToInt());
        showTypes.AllowMultiple = true;
        // The first binding supplies the states to choose from, the second the chosen ones, by
        // which PrefabsUi filters the cards.
        settings.VisibleStateList.BindProperty(showTypes.As<PrefabState>().List);
        settings.VisibleStates.BindProperty(showTypes.As<PrefabState>().Values);
    }

    private static Component MakeSwitch(string caption, PropertyBinding<bool> option) =>
        Row(Caption(caption).Stretching(), View<SwitchToggle>().With(toggle => option.BindProperty(toggle)));
}
