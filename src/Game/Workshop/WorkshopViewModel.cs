using Rollendra.Game.Ui;
using static Rollendra.Game.Workshop.WorkshopItem;

namespace Rollendra.Game.Workshop;

public enum WorkshopTimeFrame { Day, Month, All }

/// <summary>The options and the results of a search in the workshop. Changing an option starts a new search.</summary>
public sealed class WorkshopViewModel : Component
{
    /// <summary>The client of the workshop service. Created by the first view model, and shared by the whole program.</summary>
    [NotStored] public static IWorkshop workshop = null!;

    public ItemType[] levelTypes = [ItemType.Level, ItemType.Campaign, ItemType.Block];

    public WorkshopViewModel() => ItemTypes = new(() => levelTypes);

    public event Action<Exception>? OnError;

    public PropertyBinding<IEnumerable<ItemType>> ItemTypes { get; }
    public PropertyBinding<IEnumerable<ItemType>> SelectedItemTypes { get; } = new(value: [ItemType.Level, ItemType.Campaign]);
    public PropertyBinding<IEnumerable<WorkshopQuerySort>> SearchOrder { get; } = new(Enum.GetValues<WorkshopQuerySort>);
    public PropertyBinding<WorkshopQuerySort> SelectedSearchOrder { get; } = new(value: WorkshopQuerySort.Date);
    public PropertyBinding<IEnumerable<int>> Limits { get; } = new(static () => [10, 25, 100]);
    public PropertyBinding<IEnumerable<WorkshopTimeFrame>> Times { get; } = new(Enum.GetValues<WorkshopTimeFrame>);
    public PropertyBinding<int> Limit { get; } = new(value: 25);
    public PropertyBinding<WorkshopTimeFrame> Time { get; } = new(value: WorkshopTimeFrame.All);
    public PropertyBinding<bool> FeaturedOnly { get; } = new(value: true);
    public PropertyBinding<int> Page { get; } = new(value: 1);
    public PropertyBinding<string> SearchQuery { get; } = new();
    public PropertyBinding<bool> Searching { get; } = new();
    public PropertyBinding<IEnumerable<WorkshopItem>> FoundItems { get; } = new(value: []);

    public static TimeSpan GetTime(WorkshopTimeFrame timeValue) => timeValue switch
    {
        WorkshopTimeFrame.Day => TimeSpan.FromDays(1),
        WorkshopTimeFrame.Month => TimeSpan.FromDays(30),
        WorkshopTimeFrame.All => TimeSpan.FromSeconds(DateTimeOffset.UtcNow.ToUnixTimeSeconds()),
        _ => throw new ArgumentOutOfRangeException(nameof(timeValue)),
    };

    /// <summary>Starts a search. Earlier searches aren't cancelled: the results of the one that finishes last are shown.</summary>
    public void TriggerSearch() => Search().Forget();

    protected override void Awake()
    {
        workshop ??= new AzureWorkshopImpl();
        SearchOn(SelectedItemTypes);
        SearchOn(SelectedSearchOrder);
        SearchOn(Limit);
        SearchOn(Time);
        SearchOn(FeaturedOnly);
        SearchOn(Page);
        SearchOn(SearchQuery);
    }

    private void SearchOn<T>(PropertyBinding<T> option) => option.OnValueChanged += _ => TriggerSearch();

    /// <summary>Queries the workshop with the current options.</summary>
    private async Task Search()
    {
        // Without a workshop, there is nothing to search. This isn't reported as an error, because the page shows a message instead.
        if (WorkshopConnection.Address == "") return;

        Searching.Value = true;
        try
        {
            var found = await workshop.Query(
                SearchQuery.Value, SelectedSearchOrder.Value, SelectedItemTypes.Value, GetTime(Time.Value),
                Limit.Value, Page.Value, FeaturedOnly.Value);
            if (IsAlive) FoundItems.Value = found.ToList();
        }
        catch (Exception error)
        {
            EngineLog.Exception(error, this);
            if (IsAlive) OnError?.Invoke(error);
        }
        finally
        {
            if (IsAlive) Searching.Value = false;
        }
    }
}
