using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Workshop;

/// <summary>The workshop page of the menu, with the search options on the left and a card for each result.</summary>
public sealed class MenuWorkshop : GONavLink, IView
{
    private const float FilterWidth = 540;
    private const float MinCardWidth = 368;
    private const float CardGap = 36;
    private const int MaxMessageLength = 400;

    /// <summary>Padding around the cards for what is drawn outside them: focus rings, thick lower edges and the scroll bar.</summary>
    private const float Rim = Space.Medium;

    private readonly Func<WorkshopCard> cardPrefab = View<WorkshopCard>;
    private WorkshopViewModel vm = null!;
    private WorkshopDownloadDialog workshopDownload = null!;
    private SearchBox searchBox = null!;
    private ListView itemTypes = null!;
    private ListView searchOrder = null!;
    private ListView limit = null!;
    private ListView time = null!;
    private SwitchToggle featuredOnly = null!;
    private TextBox currentPage = null!;
    private ScrollView scrollRect = null!;
    private GridLayout resultContainer = null!;
    private ProgressDialog progressDialog = null!;
    private ColumnLayout noResultScreen = null!;
    private Dialog? searchError;

    public override string? AlternativeName => "workshop";

    void IView.Build()
    {
        // These components need an object that stays active while this page is hidden, because other pages use them to update levels.
        vm = new SceneObject("Workshop").AddComponent<WorkshopViewModel>();
        workshopDownload = vm.SceneObject.AddComponent<WorkshopDownloadDialog>();

        this.Fill().Holds(
            Panel(
                    searchBox = View<SearchBox>(),
                    Option("TYPE", itemTypes = ListView.Choice()),
                    Option("SORT BY", searchOrder = ListView.Choice()),
                    Option("TIME", time = ListView.Choice()),
                    Option("ITEMS PER PAGE", limit = ListView.Choice()),
                    Row(Text("FEATURED ONLY").Stretching(), featuredOnly = View<SwitchToggle>()).Sized(height: 72),
                    Row(gap: Space.Tiny,
                        RoundButton(GoogleIcons.chevron_left).WhenClicked(() => TurnPage(-1)),
                        currentPage = TextBox.AddTo(Text("", Style.Title, align: TextAlign.Center).Sized(width: 112)),
                        RoundButton(GoogleIcons.chevron_right).WhenClicked(() => TurnPage(1)),
                        Area().Stretching(),
                        RoundButton(GoogleIcons.refresh).WhenClicked(vm.TriggerSearch)))
                .At(Corner.TopLeft, Space.Page, GameNavigation.Top, FilterWidth, 0).FittingContent(width: false),
            Area(
                    scrollRect = Scroll(resultContainer = Element<GridLayout>().Padded(Rim)).Fill(),
                    noResultScreen = EmptyMessage().At(Corner.Center, 0, 0, 0, 0).FittingContent(),
                    progressDialog = View<ProgressDialog>().At(Corner.Center, 0, 0, 0, 0))
                .Fill(left: Space.Page + FilterWidth + Space.Large - Rim, right: Space.Page - Rim, top: GameNavigation.Top - Rim));
        searchBox.Input.Hint = "Search";
        itemTypes.AllowMultiple = true;
        itemTypes.GetComponent<RowLayout>()!.Spacing = Style.Stroke;
        progressDialog.Message = "SEARCHING...";
        resultContainer.Spacing = new Vector2(CardGap, CardGap + Style.Lip);
    }

    /// <summary>Binds the controls to the view model, and starts the first search.</summary>
    protected override void Start()
    {
        vm.ItemTypes.BindProperty(itemTypes.As<WorkshopItem.ItemType>().List);
        vm.SelectedItemTypes.BindProperty(itemTypes.As<WorkshopItem.ItemType>().Values);
        BindChoice(searchOrder, vm.SearchOrder, vm.SelectedSearchOrder);
        BindChoice(limit, vm.Limits, vm.Limit);
        BindChoice(time, vm.Times, vm.Time);
        vm.FeaturedOnly.BindProperty(featuredOnly);
        vm.Page.BindProperty(currentPage.AsInt);
        vm.SearchQuery.BindProperty(searchBox);

        // No control shows these values directly, so methods are called when they change.
        var results = new UiBinding<IEnumerable<WorkshopItem>>(getter: null, setter: ShowResults, value: []);
        vm.FoundItems.BindProperty(results, owner: this);
        vm.Searching.BindProperty(new UiBinding<bool>(getter: null, setter: ShowSearching), owner: this);
        vm.OnError += ShowError;
        vm.TriggerSearch();
    }

    /// <summary>Shows as many columns as fit, and scales the cards so that they fill the page.</summary>
    protected override void Update()
    {
        // Includes a gap after the last column, so that each column is as wide as a card and a gap.
        var availableWidth = scrollRect.Rect.Size.x - 2 * Rim + CardGap;
        resultContainer.Columns = Math.Max((int)(availableWidth / (MinCardWidth + CardGap)), 1);
        var width = MathF.Floor(availableWidth / resultContainer.Columns - CardGap);
        var pictureHeight = MathF.Round(width * 9 / 16);
        resultContainer.CellSize = new Vector2(width, pictureHeight + Card.BigBar);
    }

    private static ColumnLayout EmptyMessage() => WorkshopConnection.Address == ""
        ? Column(
            Icon(GoogleIcons.public_icon, 160, Style.Text2),
            Text("THERE IS NO WORKSHOP YET", Style.Title, align: TextAlign.Center),
            Text("The address of one can be set in \"Settings/Services.json\".", color: Style.Text2, align: TextAlign.Center))
        : Column(
            Icon(GoogleIcons.search, 160, Style.Text2),
            Text("NOTHING FOUND", Style.Title, align: TextAlign.Center));

    private static ColumnLayout Option(string caption, ListView choice) => Column(gap: Space.Tiny, Caption(caption), choice);

    private static void BindChoice<T>(ListView list, PropertyBinding<IEnumerable<T>> options, PropertyBinding<T> selected)
    {
        options.BindProperty(list.As<T>().List);
        selected.BindProperty(list.As<T>().Value);
    }

    private void TurnPage(int pages) => vm.Page.Value = Math.Max(vm.Page.Value + pages, 1);

    private void ShowSearching(bool searching)
    {
        progressDialog.SceneObject.Active = searching;
        noResultScreen.SceneObject.Active = !searching && !vm.FoundItems.Value.Any();
    }

    /// <summary>Creates a card for each item that this version of the game can load.</summary>
    private void ShowResults(IEnumerable<WorkshopItem> found)
    {
        ShowSearching(false);
        scrollRect.NormalizedPosition = Corner.TopLeft;
        resultContainer.Transform.DestroyChildren();
        var usable = found.Where(item => item.Version is null || item.Version <= Application.Version);
        foreach (var item in usable)
        {
            var card = resultContainer.Add(cardPrefab());
            card.Item = item;
            card.OnDownload += wanted => workshopDownload.Download(wanted, forceOverride: false).Forget();
        }
    }

    /// <summary>Shows the error of a search, unless the user has left the page or another error is still shown.</summary>
    private void ShowError(Exception error)
    {
        if (!Running || searchError is { IsOpen: true }) return;
        var message = error.Message.Truncate(MaxMessageLength).ToUpperInvariant();
        searchError = DialogUiManager.Instance.Ok(GoogleIcons.error, "SEARCH ERROR", message);
    }
}
