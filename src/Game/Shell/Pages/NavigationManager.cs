using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>The stack of open menu pages. Only the topmost page is visible.</summary>
public sealed class NavigationManager : SceneSingleton<NavigationManager>
{
    private readonly Stack<INavLink> stack = [];
    private PropertyBinding<IEnumerable<string>>? chunks;

    /// <summary>The names of the open pages, in the order in which they were opened.</summary>
    public PropertyBinding<IEnumerable<string>> Chunks => chunks ??= new(() => stack.Reverse().Select(page => page.Name).ToList());

    public bool HasPages => stack.Count > 0;

    /// <summary>Opens a page on top of the current one.</summary>
    /// <param name="silent">Opens the page without showing it. Used if another page will be opened on top of it immediately.</param>
    public void Go(INavLink link, bool silent = false)
    {
        if (stack.TryPeek(out var top)) top.OnExit();
        stack.Push(link);
        link.OnNameChanged += Refresh;
        if (silent) return;
        link.OnEnter();
        Refresh();
    }

    /// <summary>Closes the topmost page, and shows the previous one.</summary>
    public void GoBack()
    {
        if (stack.TryPop(out var closed))
        {
            closed.OnNameChanged -= Refresh;
            closed.OnExit();
        }

        if (stack.TryPeek(out var top)) top.OnEnter();
        Refresh();
    }

    /// <summary>Closes all pages.</summary>
    public void GoWayBack()
    {
        do GoBack();
        while (HasPages);
    }

    protected override void OnSingletonAwake() { }

    private void Refresh() => Chunks.TriggerUpdate();
}
