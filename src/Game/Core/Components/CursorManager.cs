using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;

namespace Rollendra.Game.Core;

/// <summary>Shows or hides the cursor. Objects can request either with a priority, and the highest priority wins.</summary>
public sealed class CursorManager : Singleton<CursorManager>
{
    public enum State { Default, ResizeHorizontal, ResizeVertical }

    private readonly Dictionary<SceneObject, (int Priority, bool Visible)> registered = [];

    /// <summary>Cursor for changing the width of something.</summary>
    public Texture2D resizeHorizontal = ResizeCursor.Horizontal;
    public Texture2D resizeVertical = ResizeCursor.Vertical;

    /// <summary>True if there are no requests. Among requests with the same priority, the first one wins.</summary>
    public bool ShowCursor => registered.Count == 0 || registered.Values.MaxBy(request => request.Priority).Visible;

    /// <summary>Adds a request that is valid until it's removed. Replaces an earlier request of the same object.</summary>
    public void Add(SceneObject go, int priority, bool cursorVisble)
    {
        registered[go] = (priority, cursorVisble);
        Apply();
    }

    /// <summary>Adds a request that is removed when the object is destroyed.</summary>
    public void AddAutoremove(SceneObject go, int priority, bool cursorVisble)
    {
        go.GetOrAddComponent<OnDestroyCallback>().OnDestroyEvent += () => Remove(go);
        Add(go, priority, cursorVisble);
    }

    public void Remove(SceneObject go)
    {
        if (registered.Remove(go)) Apply();
    }

    public static void SetState(State state)
    {
        var picture = state switch
        {
            State.Default => null,
            State.ResizeHorizontal => Instance.resizeHorizontal,
            State.ResizeVertical => Instance.resizeVertical,
            _ => throw new ArgumentOutOfRangeException(nameof(state), state, null),
        };
        var hotSpot = picture is null ? Vector2.Zero : new Vector2(picture.Width / 2f, picture.Height / 2f);
        Cursor.SetPicture(picture, hotSpot);
    }

    public override string ToString()
    {
        var requests = registered.Select(request => $"{request.Key.Name} {request.Value.Priority} {request.Value.Visible}");
        return $"ShowCursor: {ShowCursor}, Registered: {string.Join("|", requests)}";
    }

    protected override void OnSingletonAwake() { }

    private void Apply()
    {
        var show = ShowCursor;
        Cursor.Visible = show;
        Cursor.Locked = !show;
    }
}
