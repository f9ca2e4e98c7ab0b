namespace Rollendra.Game.Core;

/// <summary>Object pool. Creates new objects when it's empty.</summary>
public sealed class Pool<T>
{
    private readonly Stack<T> stack = [];
    private readonly Func<T> creator;
    private readonly Action<T> activate;
    private readonly Action<T> deactivate;

    /// <param name="activate">Called for each object that is taken from the pool.</param>
    /// <param name="deactivate">Called for each object that is returned to the pool, and for new objects.</param>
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
