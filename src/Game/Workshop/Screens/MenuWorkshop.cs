using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Workshop;

/// <summary>The workshop's page of the menu: what to search for on the left, and a card for each item that was found.</summary>
public sealed class MenuWorkshop : GONavLink, IView
{
    private const float FilterWidth = 540;
    private const float MinCardWidth = 368;
    private const float CardGap = 36;
    private const int MaxMessageLength = 400;

    /// <summary>The space around the cards, for their thick lower edges, their focus rings and the scroll bar.</summary>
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
        // These have an object of their own that stays active without this page, since the pages of installed levels use them for updates.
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
                        currentPage = TextBox.On(Text("", Style.Title, align: TextAlign.Center).Sized(width: 112)),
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

    /// <summary>Connects the controls with the search, and searches for the first time.</summary>
    protected override void Start()
    {
        Bind(itemTypes, vm.ItemTypes);
        vm.SelectedItemTypes.BindProperty(itemTypes.As<WorkshopItem.ItemType>().Values);
        vm.SelectedSearchOrder.BindProperty(Bind(searchOrder, vm.SearchOrder));
        vm.Limit.BindProperty(Bind(limit, vm.Limits));
        vm.Time.BindProperty(Bind(time, vm.Times));
        vm.FeaturedOnly.BindProperty(featuredOnly);
        vm.Page.BindProperty(currentPage.AsInt);
        vm.SearchQuery.BindProperty(searchBox);
        vm.FoundItems.BindProperty(new UiBinding<IEnumerable<WorkshopItem>>(null, ShowResults, []), owner: this);
        vm.Searching.BindProperty(new UiBinding<bool>(null, ShowSearching), owner: this);
        vm.OnError += ShowError;
        vm.TriggerSearch();
    }

    /// <summary>Shows as many columns as fit, and makes the cards wide enough to fill the page.</summary>
    protected override void Update()
    {
        // Counts a gap after the last column too, so that every column takes a card and a gap.
        var room = scrollRect.Rect.Size.x - 2 * Rim + CardGap;
        resultContainer.Columns = Math.Max((int)(room / (MinCardWidth + CardGap)), 1);
        var width = MathF.Floor(room / resultContainer.Columns - CardGap);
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

    /// <summary>Shows the values in the list, and returns the binding for the chosen one.</summary>
    private static IUiBinding<T> Bind<T>(ListView list, PropertyBinding<IEnumerable<T>> offered)
    {
        offered.BindProperty(list.As<T>().List);
        return list.As<T>().Value;
    }

    private void TurnPage(int pages) => vm.Page.Value = Math.Max(vm.Page.Value + pages, 1);

    private void ShowSearching(bool searching)
    {
        progressDialog.SceneObject.Active = searching;
        noResultScreen.SceneObject.Active = !searching && !vm.FoundItems.Value.Any();
    }

    /// <summary>Makes a card for each item that this version of the game can load.</summary>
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

    /// <summary>If several searches fail together, only one dialog is shown, and none once the user has left the page.</summary>
    private void ShowError(Exception error)
    {
        if (!Running || searchError is { IsOpen: true }) return;
        var message = error.Message.Truncate(MaxMessageLength).ToUpperInvariant();
        searchError = DialogUiManager.Instance.Ok(GoogleIcons.error, "SEARCH ERROR", message);
    }
}
