using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The palette: shows a card for each available block and group, by category or search text. A click places the block.</summary>
public sealed class PrefabsUi : Component, IView
{
    private const float CategoryWidth = 152;

    private static readonly StringComparer alphabet = StringComparer.OrdinalIgnoreCase;

    /// <summary>The list of categories. Its List contains all of them, its Values the selected ones.</summary>
    private ListView<string> categorySwitchbox = null!;
    private SearchBox SearchBox = null!;
    private PrefabGrid PrefabGrid = null!;
    private ILookup<string, PrefabCardData> prefabs = Array.Empty<PrefabCardData>().ToLookup(card => card.Category);

    private static BuilderManager Builder => BuilderManager.Instance;

    private static BuilderSettingsManager Settings => SettingsManager.Instance.BuilderSettingsManager;

    void IView.Build() => this.Fill().AsColumn(gap: 12,
        Row(
            SearchBox = View<SearchBox>().Stretching(),
            EditorButton(GoogleIcons.settings).SizedForIcon(48, 36).Named("Palette Settings")
                .WithTooltip("Palette settings").WhenClicked(ShowSettings))
            .Aligned(Corner.TopRight).Padded(new Padding(0, 0, 12, 0)),
        Row(gap: 0,
            Scroll((categorySwitchbox =
                    ListView.AddTo(Column(gap: 2).Padded(new Padding(0, 0, 10, 12)), MakeCategory).As<string>()).Backing)
                .Sized(width: CategoryWidth, flexibleHeight: 1),
            PrefabGrid = View<PrefabGrid>().Sized(flexibleWidth: 1, flexibleHeight: 1)).Sized(flexibleHeight: 1))
        .Padded(new Padding(12, 12, 0, 0));

    protected override void Awake()
    {
        Settings.SearchEnabled.BindProperty(new EnableGameObjectBinding(SearchBox.SceneObject), owner: this);
        Settings.MultiselectCategories.BindProperty(new EnableMultiselectBinding(categorySwitchbox.Backing), owner: this);
        Follow(Settings.SearchEnabled, _ => EndSearch());
        Follow(Settings.MultiselectCategories, FitChosenCategories);
        Follow(Settings.GridCellSize, size => PrefabGrid.CellSize = size);
        Follow(Settings.ShowOutline, shown => PrefabGrid.ShowOutline = shown);
        Follow(Settings.ShowText, shown => PrefabGrid.ShowText = shown);
        Follow(Settings.VisibleStates, _ => ShowCards());
        categorySwitchbox.Values.OnValueChanged += _ => ShowFromTop();
        SearchBox.OnValueChanged += _ => ShowFromTop();
        PrefabGrid.OnPrefabSelected += Place;

        // While the user searches, the selected category is ignored. End the search when a category is clicked.
        categorySwitchbox.Backing.OnItemClicked += _ => EndSearch();
        Builder.OnClosed += LoadPrefabs;
        Builder.OnLoaded += () =>
        {
            Builder.PrefabProvider.OnPrefabsChanged += LoadPrefabs;
            LoadPrefabs();
        };
    }

    private static ListViewItem MakeCategory()
    {
        var row = ListViewItem.Create(ListViewItem.ValueText(style: Style.EditorLabel).Stretching()).Sized(height: 38);
        row.GetComponent<RowLayout>()!.Padding = new Padding(Space.Tiny, 0);
        row.GetComponent<TintStateFormatter>()!.DefaultColor = Color.Clear;
        return row;
    }

    private static void ShowSettings() =>
        DialogUiManager.Instance.editorBody(GoogleIcons.edit, "Settings", View<PrefabSettings>().Transform, noMessage: "Close");

    private static void Place(string id) => Toasts.LogError(
        "Cannot add block",
        () => Builder.PlaceGameObject(Builder.PrefabProvider.CreatePrefabFromId(id, placeholder: false).SceneObject, duplicate: false));

    /// <summary>Searches the names, and for built-in blocks also the ids: "slide" finds the gutter and the ramp.</summary>
    private static bool Matches(PrefabCardData card, string searchText) =>
        card.Name.Contains(searchText, StringComparison.InvariantCultureIgnoreCase)
        || (card.BlockSource == BlockSourceType.BuildIn && card.Key.Contains(searchText, StringComparison.InvariantCultureIgnoreCase));

    private static bool IsVisible(PrefabCardData card) => Settings.VisibleStates.Value.Any(state => state switch
    {
        PrefabState.Favorite => card.Favorite,
        PrefabState.Hidden => card.Hidden,
        _ => !card.Favorite && !card.Hidden,
    });

    private static PrefabState StateOf(PrefabCardData card)
    {
        if (card.Favorite) return PrefabState.Favorite;
        return card.Hidden ? PrefabState.Hidden : PrefabState.Normal;
    }

    private void Follow<T>(PropertyBinding<T> option, Action<T> apply) => option.BindProperty(new SetOnlyBinding<T>(apply), owner: this);

    private void EndSearch()
    {
        if (SearchBox.Value == "") return;
        SearchBox.Value = "";
        ShowFromTop();
    }

    private void FitChosenCategories(bool mayChooseSeveral)
    {
        if (!mayChooseSeveral) categorySwitchbox.Values.Value = categorySwitchbox.Values.Value.Take(1);
        ShowCards();
    }

    /// <summary>Loads the cards and categories that are available in the open section.</summary>
    private void LoadPrefabs()
    {
        PrefabCard.ClearCache();
        prefabs = (Builder.IsLoaded ? Builder.PrefabProvider.AvailablePrefabCards : []).ToLookup(card => card.Category);

        // Keep the categories while no section is open. Otherwise, the selection would be lost whenever another section is opened.
        if (Builder.IsLoaded)
        {
            var categories = prefabs.Select(category => category.Key).Order(alphabet).ToList();
            categorySwitchbox.List.Value = categories;
            if (!categorySwitchbox.Values.Value.Any()) categorySwitchbox.Values.Value = categories.Take(1);
        }

        ShowCards();
    }

    private void ShowFromTop()
    {
        ShowCards();
        PrefabGrid.ScrollToTop();
    }

    /// <summary>Shows the cards that match the search text. Without a search text, shows those of the selected categories.</summary>
    private void ShowCards()
    {
        var searchText = SearchBox.Value;
        var categories = searchText == "" ? categorySwitchbox.Values.Value.Select(category => prefabs[category]) : prefabs;

        // Favourites come first. Hidden cards come last, if the settings show them at all.
        PrefabGrid.Value = categories.SelectMany(cards => cards)
            .Where(card => Matches(card, searchText) && IsVisible(card))
            .OrderBy(StateOf)
            .ThenByDescending(card => card.Priority)
            .ThenBy(card => card.Name, alphabet);
    }
}
