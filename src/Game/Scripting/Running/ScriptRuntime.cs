using System.Runtime.InteropServices;
using Rollendra.Game.Scripting.Nodes;

namespace Rollendra.Game.Scripting;

/// <summary>
/// Runs the script of a block. When a trigger fires, its run path is executed: the nodes that are connected by run links. Before each of
/// them, the data nodes that compute its inputs run again. Such a node and its data nodes are called a chunk. An error ends the path until
/// the trigger fires again.
/// </summary>
public sealed class ScriptRuntime
{
    private const int MaxReportsPerNode = 3;

    private readonly Node[] graph;
    private readonly Dictionary<Node, Node[]> chunkMap;
    private readonly GraphContext? context;
    private Dictionary<string, int>? errorCounts;
    private FrameStepCounter stepCounter;
    private int nesting;
    private Node? running;

    /// <summary>
    /// Prepares the nodes without changing the scene. If the script can't be run, throws an exception with a message for its author.
    /// </summary>
    public ScriptRuntime(IEnumerable<Node> graph, GraphContext? context)
    {
        this.graph = [.. graph];
        this.context = context;
        foreach (var node in this.graph)
        {
            node.Context = context;
            if (node.Instance is CommonNodeBase common) common.Runtime = this;
            node.Instance.Init();
        }

        ThrowIfRunLinksLoop(this.graph);
        chunkMap = BuildChunkMap(this.graph);

        // Share one delegate, because a level can have very many nodes.
        Action<Node> runBranch = RunBranch;
        foreach (var node in this.graph)
        {
            if (node.Instance is ITrigger trigger) trigger.OnFire += () => RunTriggerPath(node);
            node.Instance.OnNodeRun += runBranch;
        }
    }

    /// <summary>Whether the script has exceeded its limits. It then never runs again.</summary>
    public bool IsStopped { get; private set; }

    internal LevelScripts? Level => context?.Level;

    private IEnumerable<Node> Triggers => graph.Where(node => node.Type == NodeType.Trigger);

    /// <summary>Fires the start triggers and then enables all triggers. After an error, the remaining triggers stay disabled.</summary>
    public void Start() => RunAndHandleErrors(graph, static (runtime, graph) =>
    {
        foreach (var node in runtime.Triggers) runtime.RunChunk(node);
        foreach (var node in graph) (node.Instance as StartTrigger)?.TriggerStart();
        runtime.EnableTriggers(true);
    });

    public void RunPath(Node node)
    {
        for (var current = node; current is not null; current = current.NextRunNode) RunChunk(current);
    }

    public void RunChunk(Node node) => RunChunk(0, chunkMap[node]);

    /// <summary>Runs the nodes of a chunk, beginning at the index. Stops at an asynchronous node, which later resumes the chunk.</summary>
    public void RunChunk(int index, Node[] chunk)
    {
        for (; index < chunk.Length; index++)
        {
            var node = chunk[index];
            ApplyInput(node);

            // Synchronous nodes run without a token: completing it would call this method recursively for each node.
            if (node.Instance is NodeBase immediate)
            {
                immediate.Run();
                continue;
            }

            node.Instance.Run(new NodeRunToken(this, index + 1, chunk));
            return;
        }
    }

    public void ApplyInput(Node node)
    {
        running = node;
        var links = node.Incomming;
        SpendSteps(1 + links.Count);
        for (var i = 0; i < links.Count; i++) links[i].CopyValue();
    }

    /// <summary>
    /// Returns the chunk of each trigger and each node on a run path: the data nodes that it depends on, followed by the node itself.
    /// </summary>
    public Dictionary<Node, Node[]> BuildChunkMap(Node[] nodes)
    {
        var chunks = new Dictionary<Node, Node[]>();
        var pathNodes = nodes.Where(node => node.PreviousRunNode is not null);
        var triggers = nodes.Where(node => node.Type == NodeType.Trigger);
        foreach (var node in pathNodes.Concat(triggers))
        {
            var chunk = GraphUtils.Sort([node], Dependencies);

            // Fails if the node already has a chunk, i.e. if it's a trigger and also on a run path.
            if (!chunks.TryAdd(node, [.. chunk])) throw new ArgumentException($"A run link leads into the trigger [{node.Name}].");

            // Limit the total size of the chunks. They can contain the same data nodes, so the map could become much larger than the graph.
            SpendSteps(chunk.Sum(item => 1 + item.Incomming.Count));
        }

        return chunks;
    }

    /// <summary>Computes the inputs of the running node again. Asynchronous data nodes don't run again, but keep their outputs.</summary>
    internal void RefreshInputs()
    {
        var node = running!;
        var chunk = chunkMap.GetValueOrDefault(node) ?? [node];
        var dependencies = chunk.AsSpan(..^1);
        foreach (var dependency in dependencies)
        {
            ApplyInput(dependency);
            (dependency.Instance as NodeBase)?.Run();
        }

        ApplyInput(node);
    }

    /// <summary>Adds to the work of this frame. Throws if the script or all scripts of the level together exceed their limit.</summary>
    internal void SpendSteps(int steps)
    {
        var ownSteps = stepCounter.Add(steps);
        var levelSteps = context?.Level.SpendSteps(steps) ?? ownSteps;
        var exceedsOwnLimit = ownSteps > ScriptLimits.MaxScriptStepsPerFrame;
        var exceedsLevelLimit = levelSteps > ScriptLimits.MaxLevelStepsPerFrame && ownSteps > ScriptLimits.ModestSteps;
        if (exceedsOwnLimit || exceedsLevelLimit) ThrowTooManySteps(exceedsOwnLimit);
    }

    /// <summary>Continues a chunk after an asynchronous node, unless the level has ended in the meantime.</summary>
    internal void Resume(NodeRunToken token)
    {
        if (context?.Level is { IsAlive: false }) return;
        RunAndHandleErrors(token, static (runtime, token) => runtime.RunChunk(token.Index, token.GraphChunk));
    }

    /// <summary>Reports an error to the script's author. A node may fail in every frame, so only its first errors are reported.</summary>
    internal void Report(Exception error, Node? node)
    {
        var name = node?.Name ?? "";
        errorCounts ??= [];
        errorCounts[name] = errorCounts.GetValueOrDefault(name) + 1;
        if (errorCounts[name] <= MaxReportsPerNode) LogError($"failed at [{name}]: {error.Message}");
    }

    /// <summary>Reports a problem of the running node without ending its path.</summary>
    internal void Warn(string message)
    {
        SpendSteps(ScriptLimits.HeavyWorkSteps);
        Report(new ArgumentException(message), running);
    }

    private static void ThrowTooManySteps(bool exceedsOwnLimit) => throw new ScriptLimitException(exceedsOwnLimit
        ? $"It takes more than {ScriptLimits.MaxScriptStepsPerFrame} steps in one frame."
        : $"The level's scripts together take more than {ScriptLimits.MaxLevelStepsPerFrame} steps in one frame.");

    private void RunTriggerPath(Node trigger) => RunAndHandleErrors(trigger, static (runtime, trigger) => runtime.RunPath(trigger));

    /// <summary>Runs a part of the script and reports errors. If calls are nested, only the outermost one handles the error.</summary>
    /// <param name="argument">Passed to the action, so that it doesn't need a closure.</param>
    private void RunAndHandleErrors<T>(T argument, Action<ScriptRuntime, T> run)
    {
        if (IsStopped) return;
        var nestingBefore = nesting++;
        var isOutermost = nestingBefore == 0;
        try
        {
            run(this, argument);
        }
        catch (ScriptLimitException error) when (isOutermost)
        {
            Stop(error.Message);
        }
        catch (Exception error) when (isOutermost)
        {
            // Exceptions are slow, so they count as work, in case many scripts fail in every frame.
            Level?.SpendSteps(ScriptLimits.HeavyWorkSteps);
            Report(error, running);
        }
        finally
        {
            nesting = nestingBefore;
        }
    }

    /// <summary>Runs a branch of the running node, such as the body of a loop.</summary>
    private void RunBranch(Node start)
    {
        if (++nesting > ScriptLimits.MaxNesting)
            throw new ScriptLimitException($"Its branches and loops are nested more than {ScriptLimits.MaxNesting} deep.");

        // If RunPath() throws, "running" isn't restored, because the error report has to name the node that failed.
        var caller = running;
        RunPath(start);
        running = caller;
        nesting--;
    }

    private void Stop(string reason)
    {
        IsStopped = true;
        EnableTriggers(false);
        LogError($"was stopped at [{running?.Name}]: {reason}");
    }

    /// <param name="message">Continues a sentence that begins with the script's name.</param>
    private void LogError(string message)
    {
        if (context is null) EngineLog.Error($"A script {message}");
        else context.LogError(message);
    }

    private void EnableTriggers(bool enabled)
    {
        foreach (var node in Triggers) ((ITrigger)node.Instance).Enabled = enabled;
    }

    /// <summary>Returns the data nodes that provide a node's inputs. Nodes on a run path are excluded: they don't run again.</summary>
    private static IEnumerable<Node> Dependencies(Node node) =>
        node.Incomming.Select(link => link.FromNode).Where(source => source.PreviousRunNode is null);

    private static void ThrowIfRunLinksLoop(Node[] nodes)
    {
        try
        {
            // The result isn't needed: Sort() throws if there is a loop.
            GraphUtils.Sort(nodes, node => node.RunTargets);
        }
        catch (ArgumentException)
        {
            throw new ArgumentException("Loops are illegal");
        }
    }
}
