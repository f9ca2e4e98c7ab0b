namespace Rollendra.Engine.Scene;

/// <summary>One waiting routine or call; used again for another when it is over.</summary>
internal sealed class RunningRoutine
{
    public Component? Owner;
    public IEnumerator<Wait>? Steps;
    public Action? Action;
    public Wait Wait;
    public double Due;
    public long BeganInFrame;
    public bool Active;
    public int Turn;
}
