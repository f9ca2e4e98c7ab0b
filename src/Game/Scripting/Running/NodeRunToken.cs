namespace Rollendra.Game.Scripting;

/// <summary>Lets a node continue the rest of its run step when it has done its work.</summary>
/// <param name="Index">The index in GraphChunk of the node that runs next.</param>
public readonly record struct NodeRunToken(ScriptRuntime Runtime, int Index, Node[] GraphChunk)
{
    public void Complete()
    {
        if (Index < GraphChunk.Length) Runtime.Resume(this);
    }

    /// <summary>To be called instead of <see cref="Complete"/> if the work has failed. The rest of the step then never runs.</summary>
    public void Fail(Exception error)
    {
        var failedNode = GraphChunk[Index - 1];
        Runtime.Report(error, failedNode);
    }
}
