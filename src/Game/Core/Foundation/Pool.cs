namespace Rollendra.Game.Core;

/// <summary>Keeps objects so that they can be used again. The last one that came back is handed out first.</summary>
public sealed class Pool<T>
{
    private readonly Stack<T> stack = [];
    private readonly Func<T> creator;
    private readonly Action<T> activate;
    private readonly Action<T> deactivate;

    /// <param name="activate">Runs on everything that is handed out.</param>
    /// <param name="deactivate">Runs on everything that comes back, and on everything new.</param>
    public Pool(int initialCapacity, Func<T> creator, Action<T> activate, Action<T> deactivate)
    {
        this.creator = creator;
        this.activate = activate;
        this.deactivate = deactivate;
        for (var i = 0; i < initialCapacity; i++) Put(creator());
    }

    public T Get()
    {
        if (stack.Count == 0) Put(creator());
        var element = stack.Pop();
        activate(element);
        return element;
    }

    public void Put(T element)
    {
        stack.Push(element);
        deactivate(element);
    }
}
