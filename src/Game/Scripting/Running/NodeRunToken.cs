namespace Rollendra.Game.Scripting;

/// <summary>Lets the rest of a run step go on when a node has done its work.</summary>
/// <param name="Index">The place in the chunk of the node that runs next.</param>
public readonly record struct NodeRunToken(ScriptRuntime Runtime, int Index, Node[] GraphChunk)
{
    public void Complete()
    {
        if (Index < GraphChunk.Length) Runtime.Resume(this);
    }

    /// <summary>In place of completing: the rest of the step never runs.</summary>
    public void Fail(Exception error) => Runtime.Report(error, GraphChunk[Index - 1]);
}
