namespace Rollendra.Game.Scripting;

/// <summary>Passed to a node when it runs. The node calls <see cref="Complete"/> when it has finished, which runs the next nodes.</summary>
/// <param name="Index">Index in GraphChunk of the node that runs next.</param>
/// <param name="GraphChunk">The nodes that run one after the other (see <see cref="ScriptRuntime"/>).</param>
public readonly record struct NodeRunToken(ScriptRuntime Runtime, int Index, Node[] GraphChunk)
{
    public void Complete()
    {
        if (Index < GraphChunk.Length) Runtime.Resume(this);
    }

    /// <summary>Called instead of <see cref="Complete"/> if the node has failed. The rest of the chunk doesn't run.</summary>
    public void Fail(Exception error)
    {
        var failedNode = GraphChunk[Index - 1];
        Runtime.Report(error, failedNode);
    }
}
